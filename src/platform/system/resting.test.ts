import { spawn } from "node:child_process";

import { expect, onTestFinished, test } from "vitest";

import { isResting } from "#platform/system/resting.ts";

test("a process that works does not rest, also beside many others; one that is stopped does", async () => {
  const working = Array.from({ length: 16 }, () =>
    spawn(process.execPath, ["-e", "for (;;);"], { stdio: "ignore" }),
  );
  onTestFinished(() => {
    for (const each of working) each.kill("SIGKILL");
  });
  const pids = working.flatMap(({ pid }) => pid ?? []);
  const rest = () => pids.filter(isResting).length;
  await expect.poll(rest).toBe(0);
  for (const each of working) each.kill("SIGSTOP");
  await expect.poll(rest).toBe(pids.length);
});
