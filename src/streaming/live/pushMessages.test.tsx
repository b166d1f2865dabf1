import { beforeEach, expect, onTestFinished, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { PushMessageType } from "#common/live.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { liveMessages } from "#streaming/live/pushMessages.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming } = createRootStore();
streaming.streamSdk = startTestEngine();

beforeEach(() => {
  streaming.setCurrentLiveDetail({ id: "7" });
  main.report({ word: { number: 1, live: "7" }, isPushing: true });
});

const checkPresence = () =>
  liveMessages[PushMessageType.SAFE_CALL]?.({
    msgHeader: { subType: PushMessageType.SAFE_CALL },
    msgData: { extend: { requireTime: 60, traceId: "t" } },
  });

test("a host's proof that he is there is sent until the service has it", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const reply = vi.spyOn(liveRoomApi, "replySecurityCheck").mockRejectedValueOnce("接口超时");
  reply.mockResolvedValue({});
  const done = checkPresence();
  dialogStore.hideConfirm(DialogResult.confirm);
  await vi.runAllTimersAsync();
  await done;
  expect(reply.mock.calls).toHaveLength(2);
  expect(reply).toHaveBeenLastCalledWith({ type: "hangUp", traceId: "t", liveId: "7" });
});

test("with the live the question whether he is there ends, and nobody is told of a punishment", async () => {
  const done = checkPresence();
  expect(dialogStore.hasConfirm()).toBe(true);
  streaming.onCurrentLiveEnded();
  await done;
  expect(dialogStore.hasConfirm()).toBe(false);
});
