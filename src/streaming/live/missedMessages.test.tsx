import { beforeEach, expect, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { LiveStatus } from "#common/live.ts";
import { SourceType } from "#common/sources.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { applyBlackScreenViolation } from "#streaming/diagnostics/violations.ts";
import { showTimepointVideo } from "#streaming/direction/goods/timepoint.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { noticeMissedMessages } from "#streaming/live/missedMessages.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { violationStore } from "#streaming/state/violationStore.ts";

const { streaming } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;

beforeEach(() => {
  streaming.setCurrentLiveDetail({ id: "7" });
  main.report({ word: { number: 1, live: "7" }, isPushing: true });
  violationStore.setViolationData(undefined);
  vi.spyOn(liveRoomApi, "queryCurrentSpeaking").mockResolvedValue({});
});

const answer = (info: LiveCheckInfo) =>
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockResolvedValue(info);
const punishId = () => violationStore.violationData?.punishId;
const punish = (id: string) =>
  applyBlackScreenViolation({ isEffect: true, punishId: id }, { showDialog: false });

test.each([
  [LiveStatus.LIVE, "7"],
  [LiveStatus.END, undefined],
])("with the line back the host stays in a live of status %s: %s", async (liveStatus, left) => {
  answer({ liveStatus });
  await noticeMissedMessages();
  expect(streaming.currentLiveDetail?.id).toBe(left);
  expect(dialogStore.hasConfirm()).toBe(left === undefined);
  dialogStore.hideConfirm(DialogResult.confirm);
});

test.each([
  { known: undefined, isNow: "9", tells: true },
  { known: "9", isNow: "9", tells: false },
  { known: "9", isNow: undefined, tells: false },
])("a punishment $known is $isNow for who could not hear it", async ({ known, isNow, tells }) => {
  if (known) punish(known);
  answer({ blackPunishInfo: isNow ? { punishId: isNow } : null });
  await noticeMissedMessages();
  expect([punishId(), dialogStore.hasConfirm()]).toEqual([isNow, tells]);
  dialogStore.hideConfirm(DialogResult.confirm);
});

test("what the service says while it is being asked is newer than its answer", async () => {
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockImplementation(() => {
    punish("10");
    return Promise.resolve({});
  });
  await noticeMissedMessages();
  expect(punishId()).toBe("10");
});

test("a film of goods that the host no longer explains leaves the picture", async () => {
  featureSwitchStore.set("enableClientMixStreamVideo", true);
  const scene = streamSdk.addSceneByName("场景")!;
  addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
  showTimepointVideo({ itemId: "1", videoUrl: "http://films.localhost/1.mp4", materialId: "" });
  expect(scene.sources).toHaveLength(2);
  answer({});
  await noticeMissedMessages();
  expect(scene.sources).toHaveLength(1);
});
