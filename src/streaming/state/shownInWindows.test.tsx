import { observable, runInAction } from "mobx";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { followRecord, GONE, shownIn } from "#streaming/state/shownInWindows.ts";
import { text, type WindowContract } from "#windows/contract.ts";

const editor = {
  type: WindowType.FILTER_EDIT,
  opened: { sourceId: text },
  shows: { looks: { look: text } },
} as const satisfies WindowContract;

/** Looks by source; nothing is known while the workbench's page comes back. */
const record = observable.box<Record<string, string> | undefined>(undefined, { deep: false });
const read = vi.fn(({ sourceId = "" }: { sourceId?: string | undefined }) => {
  const looks = record.get();
  const look = looks?.[sourceId];
  if (!looks) return undefined;
  return look === undefined ? GONE : { look };
});
const set = (looks: Record<string, string>) => runInAction(() => record.set(looks));

/** What the windows have been told since, and which were closed. */
const told = () => {
  vi.advanceTimersByTime(100);
  return fakeShell.posted.splice(0).map(([channel, message]) => {
    const { targetId, payload, heard, args } = message as Record<string, unknown>;
    return channel === IpcChannel.CLOSE_WINDOW ? { closes: args } : { targetId, payload, heard };
  });
};
const say = (fromId: number, event: string, payload: object, said: number) =>
  fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, { fromId, event, payload, said });
const arrive = (fromId: number, sourceId: string) => {
  const arrival = { pageName: editor.type, events: ["looks"], pageData: { sourceId } };
  say(fromId, IpcChannel.EVENT_CHILD_WINDOW_MOUNTED, arrival, 1);
};

let end = () => {};
beforeEach(() => {
  vi.useFakeTimers();
  runInAction(() => record.set(undefined));
  end = followRecord(shownIn(editor, { looks: read }));
  fakeShell.posted.length = 0;
});
afterEach(() => {
  end();
  vi.useRealTimers();
});

test("an open window is told what it shows when that is known and after each change, once", () => {
  arrive(7, "camera");
  arrive(8, "film");
  expect(told()).toEqual([]);
  set({ camera: "warm", film: "plain" });
  expect(told()).toEqual([
    { targetId: 7, payload: { look: "warm" }, heard: 1 },
    { targetId: 8, payload: { look: "plain" }, heard: 1 },
  ]);
  set({ camera: "hot", film: "plain" });
  set({ camera: "cold", film: "plain" });
  expect(told()).toEqual([{ targetId: 7, payload: { look: "cold" }, heard: 1 }]);
});

test("a window that has asked for a change hears what holds then, also when that is the old value", () => {
  set({ camera: "warm" });
  arrive(7, "camera");
  told();
  say(7, "anything", {}, 2);
  expect(told()).toEqual([{ targetId: 7, payload: { look: "warm" }, heard: 2 }]);
});

test("a window closes with what it was opened for, and costs nothing then", () => {
  set({ camera: "warm" });
  arrive(7, "camera");
  told();
  set({});
  expect(told()).toEqual([{ closes: { sourceId: "camera" } }]);
  fakeShell.deliver(IpcChannel.CLOSE_WINDOW, { type: editor.type, id: 7 });
  read.mockClear();
  set({ camera: "warm" });
  expect(told()).toEqual([]);
  expect(read).not.toHaveBeenCalled();
});
