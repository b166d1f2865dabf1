import { expect, test, vi } from "vitest";

import { PageLogChannel } from "#common/windows/pageLogChannel.ts";
import { fakeHost } from "#renderer/base/fakeHost.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";

test("errors reach main's log and the tracker, information only while the switch asks for it", () => {
  const sent: string[] = [];
  vi.stubGlobal("fetch", (_: string, { body }: { body: string }) => {
    sent.push((JSON.parse(body) as { msg: string }).msg);
    return Promise.resolve();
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
  expect(fakeHost.posted).toEqual([
    [PageLogChannel.MAIN, "error", expect.stringMatching(/^\[Page\]failed Error: why\n/)],
  ]);
  vi.unstubAllGlobals();
});
