import { mkdtempSync, readFileSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { expect, test } from "vitest";

import { openLogFile } from "#telemetry/main/logFile.ts";

test("a full disk keeps nobody from leaving, and the log goes on when there is room again", async () => {
  const folder = mkdtempSync(join(tmpdir(), "workbench-log-"));
  const path = join(folder, "main.log");
  symlinkSync("/dev/full", path);
  const file = openLogFile(folder, "main");
  const write = (text: string) => file.write("info", [text]);
  write("lost");
  await sleep(200);
  rmSync(path);
  for (let line = 0; line < 6000; line++) write("waits");
  write("heard");
  await file.close();
  expect(readFileSync(path, "utf8")).toMatch(/\[info\] heard\n$/);

  rmSync(path);
  symlinkSync("/dev/full", path);
  const full = openLogFile(folder, "main");
  full.write("info", ["lost"]);
  await sleep(200);
  await full.close();
  rmSync(folder, { recursive: true });
});
