import { expect, onTestFinished, test, vi } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { AudioPlayoutStore } from "#streaming/state/audioPlayoutStore.ts";

function startReading() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  localStore.set(StoreKey.AUDIO_PLAYOUT_CONFIG, { interval: 1000, timeout: 10_000 });
  const spoken: string[] = [];
  const store = new AudioPlayoutStore((text) => spoken.push(text));
  store.initAudioPlayoutStatus();
  onTestFinished(store.clearAudioPlayoutStatus);
  return { store, spoken };
}

test("of ten texts the newest are read, one after another and none that is old", () => {
  const { store, spoken } = startReading();
  for (let text = 0; text < 10; text++) store.pushText(`第${text}句`);
  vi.advanceTimersByTime(1000);
  store.onStartAudioPlayout();
  vi.advanceTimersByTime(4000);
  expect(spoken).toEqual(["第7句"]);
  store.onEndAudioPlayout();
  vi.advanceTimersByTime(1000);
  expect(spoken).toEqual(["第7句", "第8句"]);
  store.onStartAudioPlayout();
  vi.advanceTimersByTime(9000);
  store.onEndAudioPlayout();
  vi.advanceTimersByTime(5000);
  expect(spoken).toEqual(["第7句", "第8句"]);
});

test("a text whose sound is still being made is not cut off by the next", () => {
  const { store, spoken } = startReading();
  store.pushText("一");
  store.pushText("二");
  vi.advanceTimersByTime(4000);
  expect(spoken).toEqual(["一"]);
  store.onEndAudioPlayout(); // it could not be made
  vi.advanceTimersByTime(1000);
  expect(spoken).toEqual(["一", "二"]);
});
