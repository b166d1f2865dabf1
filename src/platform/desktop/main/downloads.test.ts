/*
 * Checks on a real temporary folder that `Downloads` empties its parts only at the first `serve`,
 * using a Chromium that does nothing and has already ended.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import type { Chromium } from "#platform/desktop/main/chromium.ts";
import { Downloads } from "#platform/desktop/main/downloads.ts";

test("what an earlier run has left goes, what Chromium's end has interrupted in this one does not", async () => {
  const parts = mkdtempSync(join(tmpdir(), "parts-"));
  onTestFinished(() => rmSync(parts, { recursive: true }));
  const part = join(parts, "part");
  const browser = { on() {}, send: () => Promise.resolve() };
  const chromium = { browser, ended: Promise.resolve() } as unknown as Chromium;
  const downloads = new Downloads(parts);
  const isLeftAlone = async () => {
    writeFileSync(part, "half a film");
    await downloads.serve(chromium);
    return existsSync(part);
  };
  // Both calls share one `Downloads`: the first file is deleted, the second, written before the
  // next `serve`, survives.
  expect([await isLeftAlone(), await isLeftAlone()]).toEqual([false, true]);
});
