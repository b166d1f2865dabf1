import { expect, test } from "vitest";

import { NewestPictures } from "#platform/media/engine/devices/newestPictures.ts";

/** Of 25 a second, with a key each second; `ways`: how long they took, `waiting`: for the decoder. */
function judged(ways: readonly number[], waiting = 0): string {
  const pictures = new NewestPictures();
  return ways
    .map((way, index) => {
      const type = index % 25 === 0 ? "key" : "delta";
      return pictures.judge({ type, time: 40 * index }, waiting, 40 * index + way)[0];
    })
    .join("");
}

const times = <Value>(count: number, value: Value) => Array<Value>(count).fill(value);

test("pictures that come evenly are all shown, also by a slower way", () => {
  expect(judged([...times(30, 900), ...times(30, 1100)])).toBe("d".repeat(60));
});

test("what has waited is passed over, and the next whole picture that is new is shown", () => {
  const held = [...times(10, 50), ...times(20, 900), ...times(40, 50)];
  expect(judged(held)).toBe(`${"d".repeat(10)}${"s".repeat(40)}a${"d".repeat(19)}`);
});

test("so is what waits for the decoder", () => {
  expect(judged(times(26, 50), 17)).toBe(`a${"s".repeat(24)}a`);
});

test("a machine that stays late shows them late", () => {
  const shown = judged([...times(25, 50), ...times(200, 900)]);
  expect(shown.slice(100)).not.toContain("s");
});
