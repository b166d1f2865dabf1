import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test, vi } from "vitest";

import { fetchUpdate } from "#services/update/fetchUpdate.ts";

test("a package that the disk has no room for is not begun, and leaves no part of itself", async () => {
  const folder = mkdtempSync(join(tmpdir(), "updates-"));
  const part = join(folder, "2.0.0.zip.part");
  writeFileSync(part, "begun when there was room");
  const feed = { version: "2.0.0", files: [{ url: "/2.0.0.zip", size: 1e15, sha512: "digest" }] };
  const fetch = vi.fn(() => Promise.resolve(Response.json(feed)));
  vi.stubGlobal("fetch", fetch);
  onTestFinished(() => {
    vi.unstubAllGlobals();
    rmSync(folder, { recursive: true, force: true });
  });
  const search = fetchUpdate({ asker: { uid: "", version: "1.0.0" }, folder });
  await expect(search).rejects.toThrow("no room");
  expect(fetch).toHaveBeenCalledTimes(1);
  expect(existsSync(part)).toBe(false);
});
