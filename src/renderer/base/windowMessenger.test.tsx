import { expect, test } from "vitest";

import { fakeShell } from "#renderer/base/fakeShell.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";

test("a handler's answer goes back under the request's id, its failure as a text", async () => {
  const { handle } = windowMessenger("streaming");
  handle("GET_TEXT_SETTINGS", (_, [{ sourceId }]: [{ sourceId: string }], from) => ({
    sourceId,
    from: from.webContentsId,
  }));
  const end = handle("INSTALL_TEXT_FONT", () => {
    throw new Error("no such font");
  });
  fakeShell.deliver("GET_TEXT_SETTINGS", [{ sourceId: "s1" }], {
    webContentsId: 7,
    requestId: "a",
  });
  fakeShell.deliver("INSTALL_TEXT_FONT", [], { webContentsId: 7, requestId: "b" });
  end();
  fakeShell.deliver("INSTALL_TEXT_FONT", [], { webContentsId: 7, requestId: "c" });

  const reply = "zdv-ipc-service-reply-to";
  await expect.poll(() => fakeShell.posted).toHaveLength(2);
  expect(fakeShell.posted).toContainEqual([reply, "a", { sourceId: "s1", from: 7 }, undefined]);
  expect(fakeShell.posted).toContainEqual([reply, "b", undefined, "no such font"]);
});
