import fs, { mkdtempSync, readFileSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, test, vi } from "vitest";

import { openLogFile } from "#telemetry/main/logFile.ts";

test("a full disk keeps nobody from leaving, and the log goes on when there is room again", async () => {
  const folder = mkdtempSync(join(tmpdir(), "workbench-log-"));
  const path = join(folder, "main.log");
  const opened = vi.spyOn(fs, "createWriteStream");
  const openOnFullDisk = async () => {
    symlinkSync("/dev/full", path);
    opened.mockClear();
    const file = openLogFile(folder, "main");
    file.write("info", ["lost"]);
    await expect.poll(() => opened.mock.results[0]?.value).toMatchObject({ destroyed: true });
    return file;
  };

  const file = await openOnFullDisk();
  rmSync(path);
  for (let line = 0; line < 6000; line++) file.write("info", ["waits"]);
  file.write("info", ["heard"]);
  await file.close();
  expect(readFileSync(path, "utf8")).toMatch(/\[info\] heard\n$/);

  rmSync(path);
  const full = await openOnFullDisk();
  await full.close();
  rmSync(folder, { recursive: true });
});
