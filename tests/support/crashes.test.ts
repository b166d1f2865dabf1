import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { expect } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";
import { losePage } from "../workbenchHost.ts";

/** What the service has received: one that ends with the program may still take a report. */
function reportsOf({ data }: Program): Record<string, unknown>[] {
  const file = join(data, "localservice/records/crashes.jsonl");
  const lines = existsSync(file) ? readFileSync(file, "utf8").trimEnd().split("\n") : [];
  return lines.map((line) => (JSON.parse(line) as { content: Record<string, unknown> }).content);
}

test(
  "each crash arrives once, with the account, the version and what the process has left",
  async ({ program }) => {
    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
    const stored = () => program.stored("config");
    await expect.poll(() => stored()[StoreKey.CRASH_PROCESS_PID]).toBeTruthy();
    const account = { userId: stored()[StoreKey.LOGIN_ID], appVersion: "7.21.2" };

    let workbench = await program.window(WindowType.STREAMING);
    let count = 0;
    let dumpSize = 0;
    // on a busy machine Chromium now and then leaves no dump
    while (dumpSize === 0 && count < 4) {
      if (count > 0) await sleep(11_000); // a page that dies again sooner is not brought back
      workbench = await losePage(program, workbench);
      await expect.poll(() => reportsOf(program)).toHaveLength(++count);
      const page = reportsOf(program).at(-1);
      expect(page).toMatchObject({ ...account, process: "renderer", reason: "crashed" });
      dumpSize = Number(page?.["dumpSize"]);
    }
    expect(dumpSize).toBeGreaterThan(10_000);

    // the service goes with the main process: the report waits for both
    await program.end("SIGKILL");
    await program.start();
    await expect.poll(() => reportsOf(program)).toHaveLength(count + 1);
    expect(reportsOf(program).at(-1)).toMatchObject({
      ...account,
      process: "main",
      reason: "gone",
    });
  },
  RESTARTS,
);
