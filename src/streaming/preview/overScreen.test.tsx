import { afterEach, expect, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { StreamingState } from "#common/streamState.ts";
import { textOf } from "#common/text.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { isTooLarge, watchOverScreen } from "#streaming/preview/overScreen.ts";
import type { LiveRoomStats } from "#streaming/sdk/engineModel.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
streaming.updateGlobalSetting({ hasVideoSourceExceedLimit: true });
streamSdk.addSceneByName("场景");
main.report({ push: StreamingState.STREAMING_STARTED });

const whole = {
  位置: { x: { value: 0 }, y: { value: 0 } },
  大小: { width: { value: 1080 }, height: { value: 1920 } },
};
streaming.displayPreview = {
  getSourceTransformInfo: () => whole,
  setSourceTransformType() {},
} as unknown as Display;

watchOverScreen(streamSdk);
const pass = (seconds: number) => {
  for (let second = 0; second < seconds; second++)
    for (const tell of streamSdk.roomStatusChangeCallbacks) tell({} as LiveRoomStats);
};
const addVideo = (name: string) => {
  const file = { is_local_file: true, local_file: `/${name}` };
  return addSource(streamSdk, SourceType.MEDIA, name, file);
};
const isThere = (name: string) => streamSdk.getCurrentScene()?.findSourceByName(name) !== undefined;
/** Answers each question that stands open. */
const questions = () => {
  const texts: string[] = [];
  for (; dialogStore.confirmData; dialogStore.hideConfirm("confirm"))
    texts.push(
      textOf(dialogStore.confirmData.content)
        .replace(/^.*50%，/, "")
        .slice(0, 16),
    );
  return texts;
};

afterEach(() => vi.useRealTimers());

test("videos that hide the host have their minutes in each live, and a minute's notice after them", () => {
  vi.useFakeTimers();
  streaming.currentLiveDetail = { id: "1" };
  const first = addVideo("一.mp4");
  pass(15 * 60 - 1);
  expect(questions()).toEqual(["本场此类视频累计最长使用时间为1"]);
  expect([isThere("一.mp4"), isTooLarge(first)]).toEqual([true, false]);
  pass(1);
  expect([isThere("一.mp4"), isTooLarge(first)]).toEqual([false, true]);

  addVideo("二.mp4");
  pass(2);
  expect(questions()).toEqual(["且本场此类视频累计最长使用时间超"]);
  vi.advanceTimersByTime(59_000);
  expect(isThere("二.mp4")).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(isThere("二.mp4")).toBe(false);

  addVideo("三.mp4");
  pass(1);
  streaming.currentLiveDetail = { id: "2" };
  questions();
  pass(1);
  vi.advanceTimersByTime(60_000);
  expect(questions()).toEqual(["本场此类视频累计最长使用时间为1"]);
  expect(isThere("三.mp4")).toBe(true);
});

test("a film that is over and has gone hides nobody", () => {
  streaming.currentLiveDetail = { id: "over" };
  streamSdk.addSceneByName("片头");
  const { uuid } = addVideo("片头.mp4");
  main.report({ sources: { [uuid]: { isCleared: true } } });
  pass(1);
  expect(questions()).toEqual([]);
  main.report({ sources: { [uuid]: { isCleared: false } } });
  pass(1);
  expect(questions()).toHaveLength(1);
});
