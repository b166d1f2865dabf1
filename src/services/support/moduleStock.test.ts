import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import { settings } from "#common/settings.ts";
import { CACHE_FOLDER, moduleFileName } from "#services/support/cachedFiles.ts";
import { ModuleStock } from "#services/support/moduleStock.ts";

test("a file that a power cut has emptied is not served in place of the service's", async () => {
  const userData = mkdtempSync(join(tmpdir(), "stock-"));
  onTestFinished(() => rmSync(userData, { recursive: true }));
  const address = `${settings.contentAddress}/modules/panel/1.0.0/index.js`;
  const path = join(userData, CACHE_FOLDER, moduleFileName(address)!);
  mkdirSync(dirname(path), { recursive: true });
  const log = { info() {}, error() {} } as never;
  const stock = new ModuleStock({ userData, port: () => undefined, headers: {}, log });
  writeFileSync(path, "whole");
  expect(String(await stock.find(address))).toBe("whole");
  writeFileSync(path, "");
  expect(await stock.find(address)).toBeUndefined();
});
