import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";

import { expect } from "vitest";

import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";

import { RESTARTS, test } from "./program.ts";

/** Every process that was started with this data folder, whatever it is called. */
function processesOf(data: string): string[] {
  return readdirSync("/proc").filter((pid) => {
    try {
      return /^\d+$/.test(pid) && readFileSync(`/proc/${pid}/environ`, "utf8").includes(data);
    } catch {
      return false; // it has just ended
    }
  });
}

test(
  "with the last window everything of the program ends",
  async ({ program }) => {
    const closeLogin = async () => {
      const host = await program.hostOf(await program.window(WindowType.LOGIN));
      await host.evaluate(
        (line, close) => line.post(close, { type: "login" }),
        IpcChannel.CLOSE_WINDOW,
      );
    };
    await program.window(WindowType.LOGIN);
    const running = processesOf(program.data).length;
    expect(running).toBeGreaterThan(5);
    const ended = once(program.process!, "exit");
    const closed = Date.now();
    await closeLogin();
    expect(await ended).toEqual([0, null]);
    // 5 s of them are for what is still under way; the others leave room for a busy machine
    expect(Date.now() - closed).toBeLessThan(20_000);
    await expect.poll(() => processesOf(program.data)).toEqual([]);
    await program.start(); // no lock is left

    // who starts it again before it has ended gets it anew
    await closeLogin();
    const patience = { timeout: 40_000 };
    await expect.poll(() => program.log.split("detect process exit\n").length, patience).toBe(3);
    const logins = () => program.log.split("[login] dom ready").length;
    const before = logins();
    program.launch();
    await expect.poll(logins, patience).toBe(before + 1);
    process.kill(Number(program.stored("config")["main-process-id"]), "SIGTERM");
    await expect.poll(() => processesOf(program.data), patience).toEqual([]);
  },
  RESTARTS,
);
