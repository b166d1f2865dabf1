import { spawn } from "node:child_process";
import { once } from "node:events";

import { expect, test } from "vitest";

import { toMemoryFigures } from "#platform/system/machine.ts";
import { endProcess, findOwnProcesses } from "#platform/system/processes.ts";
import { markedName, processMark } from "#platform/system/processMark.ts";

const start = (argv0: string) =>
  spawn(process.execPath, ["-e", "setInterval(() => {}, 1000)"], { argv0 });

test("a machine without swap is not short of it", () => {
  const memory = { total: 8192, available: 4096, swaptotal: 0, swapfree: 0 };
  expect(toMemoryFigures(memory)).toEqual({ total: 8, free: 4, swapTotal: 8, swapFree: 4 });
});

test("finds and ends its own processes and no other of the same program", async () => {
  const mark = processMark(`/tmp/${process.pid}`);
  const ours = start(markedName("Helper.exe", mark));
  const strangers = [start("node"), start(markedName("Helper.exe", processMark("/elsewhere")))];
  try {
    const found = await findOwnProcesses(mark, "helper.exe");
    expect(found.map(({ pid }) => pid)).toEqual([ours.pid]);
    const ended = once(ours, "exit");
    expect(endProcess(ours.pid!)).toBe(true);
    await ended;
    expect(strangers.map(({ exitCode, signalCode }) => exitCode ?? signalCode)).toEqual([
      null,
      null,
    ]);
  } finally {
    for (const child of [ours, ...strangers]) child.kill("SIGKILL");
  }
  expect([0, -1, 1.5, Number.NaN].map(endProcess)).toEqual([false, false, false, false]);
});
