import { autorun } from "mobx";
import { expect, onTestFinished, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { BACKGROUND_MUSIC_SOURCE_NAME, SourceType } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StopStreamReason } from "#common/stream.ts";
import { FrameRate } from "#common/streamSettings.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { keepDelay } from "#renderer/base/streamDelay.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { StreamingStore } from "#streaming/state/streamingStore.ts";

const sent = () => localStore.get(StoreKey.USER_STREAM_SETTING)?.FpsType;

test("a host is held at 25 pictures a second by his own account, not by the one before", () => {
  const streaming = new StreamingStore();
  streaming.nodeSdkConfig = { use25fpsWhiteListMainUserId: [7] };
  localStore.set(StoreKey.MAIN_USER_ID, "7");
  streaming.updateGlobalSetting({ fpsType: FrameRate.FRAME_30FPS });
  expect(sent()).toBe(FrameRate.FRAME_25FPS);
  localStore.set(StoreKey.MAIN_USER_ID, "8");
  streaming.updateGlobalSetting({ fpsType: FrameRate.FRAME_30FPS });
  expect(sent()).toBe(FrameRate.FRAME_30FPS);
});

test.each([
  [2, false],
  [3, true],
])("a machine of level %i gets a green screen by itself: %s", (cpuLevel, expected) => {
  featureSwitchStore.set("enableGreenAuto", true);
  featureSwitchStore.set("lowestPowerLevelForGreenScreen", 3);
  const streaming = new StreamingStore();
  streaming.streamSdk = Object.assign(startTestEngine(), {
    getDevicePowersInfo: () => ({ cpuLevel, gpu: [] }),
  });
  streaming.syncDevicePowerInfo();
  expect(featureSwitchStore.isOn("enableGreenAuto")).toBe(expected);
});

test("with the push the report of the minutes on the air ends, whoever has ended it", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const report = vi.spyOn(liveRoomApi, "reportTaskTiming").mockResolvedValue({});
  const streaming = new StreamingStore();
  streaming.startReportTaskTiming("1");
  vi.advanceTimersByTime(60_000);
  streaming.stopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_VYLN_ERROR);
  vi.advanceTimersByTime(600_000);
  expect(report).toHaveBeenCalledTimes(1);
});

test("a delay is one live's: the one before which it was set, also after others; no other has it", () => {
  localStore.set(StoreKey.ENABLE_PUSH_DELAY_STREAM, true);
  const streaming = new StreamingStore();
  const seen: number[] = [];
  const end = autorun(() => seen.push(streaming.globalSetting.streamDelaySecond));
  keepDelay(20); // while he has no live
  streaming.setCurrentLiveDetail({ id: "1" });
  streaming.setCurrentLiveDetail({ id: "2" });
  streaming.onCurrentLiveEnded();
  streaming.setCurrentLiveDetail({ id: "1" });
  keepDelay(0);
  expect(seen.filter((seconds, at) => seconds !== seen[at - 1])).toEqual([0, 20, 0, 20, 0]);
  end();
});

test("a live of one device knows nothing of the guaranteed one before it", async () => {
  const streaming = new StreamingStore();
  streaming.hotStreamIsMain = false;
  streaming.hotStreamInfo = { unit: "u", subUnitType: "1" };
  localStore.set(StoreKey.HOT_STREAM_URL, "{}");
  expect(await streaming.getHotStreamInfo(undefined)).toBeUndefined();
  expect([streaming.hotStreamInfo, streaming.hotStreamIsMain]).toEqual([undefined, true]);
  expect(localStore.has(StoreKey.HOT_STREAM_URL)).toBe(false); // a page that comes back asks for it
});

test("a guaranteed live on the air takes its next place before the host has read of it", async () => {
  onTestFinished(() => dialogStore.hideConfirm(DialogResult.close));
  const streaming = new StreamingStore();
  const subUnitHotStreamInfoList = [{ subUnitType: "1", subStreamStatus: false }];
  const units = [{ unit: "u", fixedStreamStatus: true, subUnitHotStreamInfoList }];
  localStore.set(StoreKey.ENABLE_NEW_HOTSTREAM_CHECK, true);
  await streaming.getHotStreamInfo(JSON.stringify({ unitHotStreamInfoList: units }), true);
  expect(streaming.hotStreamInfo).toEqual({ unit: "u", subUnitType: "1" });
  expect(dialogStore.confirmData?.content).toBe("该直播具备重保能力");
});

test.each<
  [what: string, type: SourceType, name: string, settings: SourceSettings, isSeen: boolean]
>([
  ["music", SourceType.MEDIA, BACKGROUND_MUSIC_SOURCE_NAME, { input: "/a.mp3" }, false],
  ["a film", SourceType.MEDIA, "film", { input: "/a.mp4" }, true],
  ["a window where none is open", SourceType.WINDOW_CAPTURE, "window", {}, false],
  ["a window that is chosen", SourceType.WINDOW_CAPTURE, "window", { window: "7" }, true],
  ["a card where none is built in", SourceType.DECKLINK, "card", { device_hash: "" }, false],
  ["a carousel without films", SourceType.VLC_VIDEO, "films", { playlist: [] }, false],
  ["words of a song that nobody sings", SourceType.LYRIC_HELPER, "lyrics", { text: "" }, false],
  ["the screen", SourceType.DESKTOP_CAPTURE, "screen", {}, true],
])(
  "of %s alone the host is asked for a picture, if it shows none",
  (_, type, name, settings, isSeen) => {
    const streaming = new StreamingStore();
    const streamSdk = (streaming.streamSdk = startTestEngine());
    const source = Source.make(streamSdk, { type, name, settings });
    const scene = streamSdk.addSceneByName(name);
    streamSdk.setCurrentScene(scene);
    scene?.addSource(source);
    expect(streaming.hasVisibleSource).toBe(isSeen);
    if (name === BACKGROUND_MUSIC_SOURCE_NAME) return;
    main.report({ sources: { [source.uuid]: { width: 720, height: 1280 } } });
    expect(streaming.hasVisibleSource).toBe(true);
  },
);
