import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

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
    const host = await program.hostOf(await program.window(WindowType.LOGIN));
    const running = processesOf(program.data).length;
    expect(running).toBeGreaterThan(5);
    const ended = once(program.process!, "exit");
    const closed = Date.now();
    await host.evaluate(
      (line, close) => line.post(close, { type: "login" }),
      IpcChannel.CLOSE_WINDOW,
    );
    expect(await ended).toEqual([0, null]);
    // 5 s of them are for what is still under way; the others leave room for a busy machine
    expect(Date.now() - closed).toBeLessThan(20_000);
    await expect.poll(() => processesOf(program.data)).toEqual([]);
    await program.start(); // no lock is left
    await program.window(WindowType.LOGIN);
  },
  RESTARTS,
);
