import { expect, test, vi } from "vitest";

import { PageLogChannel } from "#common/mainChannels.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";

test("errors reach main's log and the tracker, information only while the switch asks for it", () => {
  const sent: string[] = [];
  vi.spyOn(navigator, "sendBeacon").mockImplementation((_, body) => {
    const { gokey } = JSON.parse(body as string) as { gokey: string };
    sent.push(decodeURIComponent(new URLSearchParams(gokey).get("msg")!));
    return true;
  });
  rendererLogger.info("[Page]opened");
  rendererLogger.error("[Page]failed", new Error("why"));
  featureSwitchStore.set("enableRecordCommonLog", true);
  rendererLogger.info("[Page]closed");
  featureSwitchStore.set("enableRecordCommonLog", false);
  rendererLogger.info("[Page]a later change is not followed");

  expect(sent).toEqual([
    "[Page]failed,Error: why",
    "[Page]closed",
    "[Page]a later change is not followed",
  ]);
  expect(fakeShell.posted).toEqual([
    [PageLogChannel.MAIN, "error", expect.stringMatching(/^\[Page\]failed Error: why\n/)],
  ]);
  vi.restoreAllMocks();
});
