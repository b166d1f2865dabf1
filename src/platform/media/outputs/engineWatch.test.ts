import { afterEach, beforeEach, expect, test, vi } from "vitest";

import type { BackgroundPage, Desktop } from "#platform/desktop/main/contract.ts";
import { EngineWatch } from "#platform/media/outputs/engineWatch.ts";

const happened: string[] = [];
let watch: EngineWatch;

// whatever else runs beside the test
vi.mock("#platform/system/processorTime.ts", () => ({ ownTime: () => ({ ran: 0, waited: 0 }) }));

beforeEach(async () => {
  vi.useFakeTimers();
  happened.length = 0;
  const page = {
    on: () => {},
    processId: () => Promise.resolve(undefined),
    reload: () => Promise.resolve(void happened.push("next engine")),
  } as unknown as BackgroundPage;
  watch = new EngineWatch({
    desktop: { openBackgroundPage: () => Promise.resolve(page) } as unknown as Desktop,
    address: "",
    log: () => {},
    onSilence: (isNews) => happened.push(isNews ? "mixed anew, told" : "mixed anew"),
  });
  watch.open();
  watch.expectPackets(true);
  await live(1, { sound: true });
});
afterEach(() => {
  watch.close();
  vi.useRealTimers();
});

/** So many seconds of pictures, or of nothing. */
async function live(
  seconds: number,
  { sound = false, pictures = true, figures = true } = {},
): Promise<void> {
  for (let passed = 0; passed < seconds * 1000; passed += 40) {
    if (pictures) watch.heard("packets");
    if (figures) watch.heard("figures");
    if (sound) watch.heardSound();
    await vi.advanceTimersByTimeAsync(40);
  }
}

test("pictures that come without sound are mended, the host is told once, and the next engine is the second remedy", async () => {
  await live(3);
  expect(happened).toEqual(["mixed anew, told"]);
  await live(1, { sound: true });
  await live(3);
  expect(happened.splice(0)).toEqual(["mixed anew, told", "mixed anew, told"]);
  await live(4);
  expect(happened).toEqual(["next engine"]);
  await live(60); // a machine that cannot mix: its viewers keep the picture
  expect(happened.filter((one) => one !== "mixed anew")).toEqual(["next engine"]);
});

test("an engine from which nothing comes at all is not blamed for its sound", async () => {
  await live(2.8, { pictures: false });
  expect(happened).toEqual([]);
});

test("an engine whose pictures flow is left alone when its page says nothing for long", async () => {
  await live(50, { sound: true, figures: false });
  expect(happened).toEqual([]);
  await live(30, { sound: true, figures: false }); // nobody can steer it
  expect(happened).toEqual(["next engine"]);
});
