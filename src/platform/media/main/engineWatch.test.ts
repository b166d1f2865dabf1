import { EventEmitter } from "node:events";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import type { BackgroundPage, Desktop } from "#platform/desktop/main/contract.ts";
import { EngineWatch } from "#platform/media/main/engineWatch.ts";

const happened: string[] = [];
const states: string[] = [];
let page: EventEmitter;
let watch: EngineWatch;
let isResting = false;

// whatever else runs beside the test
vi.mock("#platform/system/processorTime.ts", () => ({ ownTime: () => ({ ran: 0, waited: 0 }) }));
vi.mock("#platform/system/resting.ts", () => ({ isResting: () => isResting }));

beforeEach(() => {
  vi.useFakeTimers();
  happened.length = states.length = 0;
  isResting = false;
  const next = () => Promise.resolve(void happened.push("next engine"));
  page = Object.assign(new EventEmitter(), { open: next, reload: next });
  watch = new EngineWatch({
    desktop: { openBackgroundPage: () => page as BackgroundPage } as unknown as Desktop,
    address: "",
    log: () => {},
    onSilence: (isNews) => happened.push(isNews ? "mixed anew, told" : "mixed anew"),
    onState: (state) => states.push(state),
  });
  watch.open();
});
afterEach(() => {
  watch.close();
  vi.useRealTimers();
});

async function goOnAir(): Promise<void> {
  watch.expectPackets(true);
  await live(1, { sound: true });
}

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
  await goOnAir();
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
  await goOnAir();
  await live(2.8, { pictures: false });
  expect(happened).toEqual([]);
});

test("an engine whose pictures flow is left alone when its page says nothing for long", async () => {
  await goOnAir();
  await live(50, { sound: true, figures: false });
  expect(happened).toEqual([]);
  await live(30, { sound: true, figures: false }); // nobody can steer it
  expect(happened).toEqual(["next engine"]);
});

test("the very first engine is replaced, too, when it dies or hangs before it has said a word", async () => {
  page.emit("crashed");
  expect(happened.splice(0)).toEqual(["next engine"]);
  const kill = vi.spyOn(process, "kill").mockReturnValue(true);
  page.emit("begun", 1234);
  isResting = true;
  await vi.advanceTimersByTimeAsync(4000);
  expect(kill).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(kill).toHaveBeenCalledExactlyOnceWith(1234, "SIGKILL");
  kill.mockRestore();
  await vi.advanceTimersByTimeAsync(110_000); // nobody knows whether it works, and the one before took long
  expect(happened).toEqual([]);
  await vi.advanceTimersByTimeAsync(12_000);
  expect(happened).toEqual(["next engine"]);
});

test("that none works is told only when the next ones are lost as well, and no longer than that is so", async () => {
  const lose = async (times: number) => {
    for (let count = 0; count < times; count++) {
      page.emit("crashed");
      await vi.advanceTimersByTimeAsync(1500);
    }
    return states.splice(0);
  };
  expect(await lose(2)).toEqual([]); // the next one may come at once
  expect(await lose(4)).toEqual(["never worked"]);
  await live(1);
  expect(states.splice(0)).toEqual(["works"]);
  expect(await lose(1)).toEqual(["awaited", "works no more"]); // it had not lasted
  await live(20);
  expect(states.splice(0)).toEqual(["works"]);
  expect(await lose(2)).toEqual(["awaited"]);
});
