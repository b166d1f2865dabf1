/*
 * Runs the message code without a real desktop. `desk` keeps the handlers that the code registers,
 * calls them as if a window had sent something, and writes down what each window receives.
 * Envelopes go through `answerPages` with rows of the real contract, so the reading of sent values
 * is tested along with the delivery. The request tests put `IpcMainService` on the same desk and
 * let real timers run.
 */
import { pick } from "lodash-es";
import { beforeEach, expect, test, vi } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { createLogger } from "#common/logger.ts";
import type { Desktop, DesktopWindow, Sender } from "#platform/desktop/main/contract.ts";
import { answerPages } from "#shell/messages/answerPages.ts";
import { envelopeAnswers } from "#shell/messages/envelopes.ts";
import { IpcMainService } from "#shell/messages/ipcMainService.ts";
import { mainContract } from "#windows/mainContract.ts";

type Handler = (sender: Sender, ...args: unknown[]) => unknown;

/** Windows that write down what they are sent, and pages that speak for them. */
function desk(types: readonly string[]) {
  // One map serves one-way messages and calls alike, so a channel registered twice keeps the later
  // handler.
  const handlers = new Map<string, Handler>();
  const listen = (channel: string, handler: Handler) => {
    handlers.set(channel, handler);
    return () => handlers.delete(channel);
  };
  const received: unknown[][] = [];
  const windows = types.map((type, index) => {
    // Ids count from 1 in the order of the types: workbench, editor, editor, mixer become 1, 2, 3,
    // 4.
    const id = index + 1;
    // Each note begins with the receiver's id, followed by the arguments of `send`.
    const send = (...message: unknown[]) => received.push([id, ...message]);
    return { id, type, isDestroyed: false, send };
  });
  const listOf = (type: string) =>
    windows.filter((one) => one.type === type) as unknown as DesktopWindow[];
  const desktop = {
    messages: { on: listen, handle: listen },
    windowById: (id: number) => windows.find((one) => one.id === id),
  } as unknown as Desktop;
  const registry = {
    // The last window of a type is the one found, which is why an envelope to "editor" is expected
    // at window 3 and not at 2.
    getWinByType: (type: string) => listOf(type).at(-1),
    getWinListByType: listOf,
  };
  return {
    desktop,
    registry,
    received,
    /** Window `id` sends to main. */
    from: (id: number, channel: string, ...args: unknown[]) =>
      Promise.resolve(handlers.get(channel)!(windows[id - 1] as unknown as Sender, ...args)),
  };
}

const envelopes = [
  IpcChannel.SEND_TO_WINDOW_BY_ID,
  IpcChannel.SEND_TO_WINDOW_BY_TYPE,
  IpcChannel.SEND_TO_MYSEFT,
] as const;

beforeEach(() => {
  // A refused `ensure-send-to` writes to the console, which would clutter the test output.
  vi.spyOn(console, "error").mockImplementation(() => undefined);
});

// Each row gives the envelope and the expected deliveries as receiver id and fields. In the row
// without anything the envelope is undefined; the answer would throw on it, so the test passes
// just when `answerPages` holds it back.
test.each([
  ["by id", IpcChannel.SEND_TO_WINDOW_BY_ID, { targetId: 2, event: "x" }, [[2, { targetId: 2 }]]],
  ["to nobody", IpcChannel.SEND_TO_WINDOW_BY_ID, { targetId: 9 }, []],
  ["without anything", IpcChannel.SEND_TO_WINDOW_BY_ID, undefined, []],
  [
    "by type: told who it is, whatever the sender wrote",
    IpcChannel.SEND_TO_WINDOW_BY_TYPE,
    { targetType: "editor", targetId: 1 },
    [[3, { targetId: 3 }]],
  ],
  [
    "to several types but not to the sender",
    IpcChannel.SEND_TO_WINDOW_BY_TYPE,
    { targetTypes: ["editor", "mixer"], filterContainerID: [2] },
    [
      [3, {}],
      [4, {}],
    ],
  ],
])("an envelope %s", async (_name, channel, envelope, expected) => {
  const { desktop, registry, received, from } = desk(["workbench", "editor", "editor", "mixer"]);
  // Cut down to the three channels that `envelopeAnswers` covers, because `answerPages` asks for
  // an answer to each row of its contract.
  const contract = { says: pick(mainContract.says, envelopes), asks: {} };
  const answers = envelopeAnswers(desktop, registry);
  answerPages(desktop.messages, contract, answers, createLogger([]));
  // Window 2, the first editor, is the sender each time, so leaving out id 2 in the last row
  // leaves out the sender.
  await from(2, channel, envelope);
  expect(received).toEqual(
    expected.map(([id, fields]) => [
      id,
      IpcChannel.MESSAGE_FROM_OTHER_WINDOW,
      expect.objectContaining(fields as object),
    ]),
  );
});

test("a request reaches its window and ends with the reply, once", async () => {
  const { desktop, registry, received, from } = desk(["workbench", "editor"]);
  new IpcMainService({ desktop, findWindow: registry.getWinByType }).initMain();
  // Not awaited yet, since the promise stays open until window 1 replies below.
  const answer = from(2, "zdv-ipc-service-invoke-to", "get-picture", {
    data: ["a"],
    windowParams: ["workbench"],
  });
  // A generated id has the 21 characters that `nanoid` makes by default. The other number is the
  // id of the asking window, not of the one asked.
  const meta = { requestId: expect.stringMatching(/^[\w-]{21}$/) as string, webContentsId: 2 };
  expect(received).toEqual([[1, "get-picture", ["a"], meta]]);
  const { requestId } = received[0]![3] as { requestId: string };
  await from(1, "zdv-ipc-service-reply-to", requestId, "picture");
  // The entry is gone after the first reply, so this error finds no request and the picture
  // stands.
  await from(1, "zdv-ipc-service-reply-to", requestId, undefined, "too late");
  await expect(answer).resolves.toBe("picture");
});

test("a request without a window fails at once, or waits for the window to come", async () => {
  const { desktop, registry, from } = desk(["workbench"]);
  new IpcMainService({ desktop, findWindow: registry.getWinByType, timeout: 20 }).initMain();
  const invoke = (options: object) =>
    from(1, "zdv-ipc-service-invoke-to", "ready", { windowParams: ["copilot"], ...options });

  // The handler throws before there is a promise, because `from` calls it directly. The async
  // function turns that into a rejection that can be expected.
  await expect(async () => invoke({})).rejects.toThrow("未找到对应的 WebContents");
  // Nothing is sent to any window here, so the reply can name the request just because its id was
  // chosen beforehand.
  const opened = invoke({ skipCheckWebContents: true, requestId: "given" });
  await from(1, "zdv-ipc-service-reply-to", "given", "here");
  await expect(opened).resolves.toBe("here");
  await expect(invoke({ skipCheckWebContents: true })).rejects.toThrow(
    "Request ready timed out after 20ms",
  );
  // Options that are undefined become empty ones, which name no target, so the answer is false and
  // not an exception.
  await expect(from(1, "zdv-ipc-service-ensure-send-to", "x", undefined)).resolves.toBe(false);
});
