import { once } from "node:events";
import { readdirSync, readFileSync, symlinkSync } from "node:fs";
import { join } from "node:path";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "./program.ts";

/** The process and all that it and its children have started. */
function familyOf(pid: number): number[] {
  const parents = new Map(
    readdirSync("/proc")
      .map(Number)
      .filter((one) => one > 0)
      .map((one) => [one, parentOf(one)]),
  );
  const family = new Set([pid]);
  for (let size = 0; size !== family.size;) {
    size = family.size;
    for (const [one, parent] of parents) if (parent && family.has(parent)) family.add(one);
  }
  return [...family];
}

/** Nothing for one that has ended, also when nobody has taken note of it yet. */
function parentOf(pid: number): number | undefined {
  try {
    const stat = readFileSync(`/proc/${pid}/stat`, "utf8");
    const [state, parent] = stat.slice(stat.lastIndexOf(")") + 2).split(" ");
    return state === "Z" ? undefined : Number(parent);
  } catch {
    return undefined;
  }
}

const running = (pids: readonly number[]) => pids.filter((pid) => parentOf(pid) !== undefined);

test(
  "with the last window everything of the program ends",
  async ({ program }) => {
    const closeLogin = async () => {
      const host = await program.shellOf(await program.window(WindowType.LOGIN));
      await host.evaluate(
        (line, close) => line.post(close, { type: "login" }),
        IpcChannel.CLOSE_WINDOW,
      );
    };
    await program.window(WindowType.LOGIN);
    const first = familyOf(program.process!.pid!);
    expect(first.length).toBeGreaterThan(5);
    const ended = once(program.process!, "exit");
    const closed = Date.now();
    await closeLogin();
    expect(await ended).toEqual([0, null]);
    // 5 s of them are for what is still under way; the others leave room for a busy machine
    expect(Date.now() - closed).toBeLessThan(20_000);
    await expect.poll(() => running(first)).toEqual([]);
    // as after a crash, when the machine has got another name since
    symlinkSync("another-machine-4711", join(program.folders.profile, "SingletonLock"));
    await program.start();

    // who starts it again before it has ended gets it anew
    await closeLogin();
    await expect.poll(() => program.log.split("detect process exit\n").length).toBe(3);
    const logins = () => program.log.split("[login] dom ready").length;
    const before = logins();
    program.launch();
    await expect.poll(logins).toBe(before + 1);
    const main = Number(program.stored("config")["main-process-id"]);
    const last = familyOf(main);
    process.kill(main, "SIGTERM");
    await expect.poll(() => running(last)).toEqual([]);
  },
  RESTARTS,
);
