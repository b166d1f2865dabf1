import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, test, vi } from "vitest";

import { endLeftovers } from "#platform/system/leftovers.ts";
import { adapterName, toMemoryFigures } from "#platform/system/machine.ts";
import { powerEventOf } from "#platform/system/powerEvents.ts";
import { endProcess, listOtherPrograms } from "#platform/system/processes.ts";
import { markedName, processMark } from "#platform/system/processMark.ts";
import { stayAwake } from "#platform/system/stayAwake.ts";

const start = (argv0: string) =>
  spawn(process.execPath, ["-e", "setInterval(() => {}, 1000)"], { argv0 });

test("a machine without swap is not short of it", () => {
  const memory = { total: 8192, available: 4096, swaptotal: 0, swapfree: 0 };
  expect(toMemoryFigures(memory)).toEqual({ total: 8, free: 4, swapTotal: 8, swapFree: 4 });
});

test.each([
  ["NVIDIA Corporation", "GA104 [GeForce RTX 3070]", "NVIDIA GeForce RTX 3070"],
  ["Advanced Micro Devices, Inc. [AMD/ATI]", "Navi 23 [Radeon RX 6600]", "AMD Radeon RX 6600"],
  ["Intel Corporation", "Intel UHD Graphics 630", "Intel UHD Graphics 630"],
  ["Red Hat, Inc.", "", "Red Hat, Inc."],
])("an adapter of %s called %s is a %s", (vendor, model, name) => {
  expect(adapterName({ vendor, model })).toBe(name);
});

test("ends what an earlier run left and no other process of the same program", async () => {
  const mark = processMark(`/tmp/${process.pid}`);
  const ours = start(markedName("Helper.exe", mark));
  const strangers = [start("node"), start(markedName("Helper.exe", processMark("/elsewhere")))];
  try {
    const ended = once(ours, "exit");
    await endLeftovers([mark]);
    await ended;
    const ends = strangers.map(({ exitCode, signalCode }) => exitCode ?? signalCode);
    expect(ends).toEqual([null, null]);
  } finally {
    for (const child of [ours, ...strangers]) child.kill("SIGKILL");
  }
});

test("a host who looks for memory is not offered the program's own processes", async () => {
  const [own, other] = [start("own"), spawn("setsid", ["--fork", "sleep", "47"])];
  await once(other, "exit");
  const found = await listOtherPrograms();
  own.kill("SIGKILL");
  const stranger = found.find(({ command }) => command.endsWith("sleep 47"));
  expect(stranger && endProcess(stranger.pid)).toBe(true);
  expect(found.map(({ pid }) => pid)).not.toContain(own.pid);
  expect(found.map(({ pid }) => pid)).not.toContain(process.pid);
});

test("the machine is kept awake for as long as somebody wishes it", async () => {
  const folder = mkdtempSync(join(tmpdir(), "awake-"));
  const trace = join(folder, "trace");
  const system = `#!/bin/sh\necho "$@" > ${trace}\ncat\necho over > ${trace}\n`;
  writeFileSync(join(folder, "systemd-inhibit"), system, { mode: 0o755 });
  vi.stubEnv("PATH", `${folder}:${process.env["PATH"]}`);
  const letSleep = stayAwake("on air", "awake");
  const said = () => (existsSync(trace) ? readFileSync(trace, "utf8") : "");
  await expect.poll(said).toMatch(/idle:sleep .* cat\n$/);
  letSleep();
  await expect.poll(said).toBe("over\n");
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test("never ends a group of processes", () => {
  expect([0, -1, 1.5, Number.NaN].map(endProcess)).toEqual([false, false, false, false]);
});

test.each([
  ["/org/freedesktop/login1: org.freedesktop.login1.Manager.PrepareForSleep (true,)", "suspend"],
  ["/org/freedesktop/login1: org.freedesktop.login1.Manager.PrepareForSleep (false,)", "resume"],
  [
    "/org/freedesktop/login1/session/_32: org.freedesktop.DBus.Properties.PropertiesChanged ('org.freedesktop.login1.Session', {'LockedHint': <true>}, @as [])",
    "lock-screen",
  ],
  ["/org/freedesktop/login1: org.freedesktop.login1.Manager.SessionNew ('32',)", undefined],
])("the login service's word %s is understood", (line, event) => {
  expect(powerEventOf(line)).toBe(event);
});
