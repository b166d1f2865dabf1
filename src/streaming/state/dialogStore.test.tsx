import { expect, test } from "vitest";

import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { fakeHost } from "#renderer/base/fakeHost.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { DialogStore } from "#streaming/state/dialogStore.ts";

test("a countdown stands over the window, and its end is told once however many count", () => {
  const store = new DialogStore();
  store.countdownStart();
  expect(store.hasConfirm()).toBe(true);
  store.countdownFinished();
  store.countdownFinished();
  expect(store.hasConfirm()).toBe(false);
  const told = fakeHost.posted.filter(([channel]) => channel === IpcChannel.SEND_TO_MYSEFT);
  expect(told).toEqual([
    [IpcChannel.SEND_TO_MYSEFT, { event: IpcChannel.EVENT_COUNTDOWNTIME_OUT }],
  ]);
});

test("the workbench's questions and those of the page stand in one queue", async () => {
  const store = new DialogStore();
  const ours = store.doConfirm({ content: "ours" });
  const theirs = dialogStore.doConfirm({ content: "theirs", order: 999 });
  expect(store.confirmData?.content).toBe("theirs");
  store.hideConfirm("cancel");
  store.hideConfirm("confirm");
  expect(await Promise.all([ours, theirs])).toEqual(["confirm", "cancel"]);
});
