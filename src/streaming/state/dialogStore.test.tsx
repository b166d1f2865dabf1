import { expect, test, vi } from "vitest";

import { StreamingEventBus } from "#renderer/base/buses.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { WorkbenchDialogStore } from "#streaming/state/dialogStore.ts";

test("a countdown stands over the window, and its end is told once however many count", () => {
  const store = new WorkbenchDialogStore();
  const told = vi.fn<() => void>();
  const end = StreamingEventBus.on("EVENT_COUNTDOWNTIME_OUT", told);
  store.countdownStart();
  expect(store.hasConfirm()).toBe(true);
  store.countdownFinished();
  store.countdownFinished();
  expect(store.hasConfirm()).toBe(false);
  expect(told).toHaveBeenCalledOnce();
  end();
});

test("the workbench's questions and those of the page stand in one queue", async () => {
  const store = new WorkbenchDialogStore();
  const ours = store.doConfirm({ content: "ours" });
  const theirs = dialogStore.doConfirm({ content: "theirs", order: 999 });
  expect(store.confirmData?.content).toBe("theirs");
  store.hideConfirm("cancel");
  store.hideConfirm("confirm");
  expect(await Promise.all([ours, theirs])).toEqual(["confirm", "cancel"]);
});
