import { expect, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { invokeMethod } from "#renderer/base/bridge/invokeMethod.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";

test.each<[string, unknown, IpcChannel | undefined, unknown?]>([
  ["Close", undefined, IpcChannel.CLOSE_CURRENT_WINDOW, {}],
  ["music", { a: 1 }, IpcChannel.OPEN_WINDOW, { type: "audio-player", mountData: { a: 1 } }],
  ["liveDetail", { liveId: 1 }, undefined],
  ["liveDetail", { mode: "edit" }, IpcChannel.LIVE_DETAIL_CHANGED, { mode: "edit" }],
  [
    "showDialog",
    { version: 1, data: { url: "u" } },
    IpcChannel.OPEN_WINDOW,
    { type: "iframe-modal", mountData: { url: "u" } },
  ],
  [
    "showDialog",
    { url: "u" },
    IpcChannel.OPEN_WINDOW,
    { type: "iframe-modal", mountData: { url: "u" } },
  ],
  ["openExternalUrl", { url: "b", data: { url: "a" } }, IpcChannel.OPEN_URL_EXTERNAL, { url: "a" }],
  [
    "linkmic",
    { data: { "linkmic-type": 2 } },
    IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN,
    expect.objectContaining({
      source: "interaction",
      mountData: expect.objectContaining({ type: 2 }) as unknown,
    }),
  ],
  ["constructor", {}, undefined],
])("%s %j", (name, payload, channel, message) => {
  fakeShell.posted.length = 0;
  invokeMethod(name, payload === undefined ? undefined : JSON.stringify(payload));
  const sent = fakeShell.posted.filter(([to]) => !to.startsWith("page-log"));
  expect(sent).toEqual(channel ? [[channel, message]] : []);
});

test("what is wrong with a payload is the caller's to know", () => {
  fakeShell.posted.length = 0;
  expect(() => invokeMethod("showToast", "{")).toThrow(SyntaxError);
  expect(() => invokeMethod("showToast")).toThrow(TypeError);
  expect(fakeShell.posted).toEqual([]);
});
