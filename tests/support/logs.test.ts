import { once } from "node:events";
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { unzipSync } from "fflate";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";

/** What each archive at the service holds, oldest first. */
function archives(program: Program): string[][] {
  const folder = join(program.data, "localservice/storage/logs/125");
  try {
    return readdirSync(folder)
      .filter((name) => name.endsWith(".zip"))
      .toSorted()
      .map((name) => Object.keys(unzipSync(readFileSync(join(folder, name)))));
  } catch {
    return []; // none has come, or one is coming
  }
}

test(
  "the logs arrive with a picture of the workbench when asked for, and once more when the program ends",
  async ({ program }) => {
    const large = join(program.folders.userData, "large.json");
    writeFileSync(large, JSON.stringify("x".repeat(512_000)));
    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
    const stored = (key: StoreKey) => program.stored("config")[key];
    await expect.poll(() => stored(StoreKey.ENABLE_SUPPORT_UPLOAD_LOG)).toBe(true);
    await expect.poll(() => stored(StoreKey.SUPPORT_SERVER_PORT)).toBeTruthy();
    // a store file that has grown too large is sent once in the life of a support process that begins signed in
    process.kill(Number(stored(StoreKey.UTILITY_PROCESS_PID)), "SIGKILL");
    const kept = join(program.data, "localservice/storage/ovlivestudio-public");
    const sent = () => existsSync(kept) && readdirSync(kept, { recursive: true }).map(String);
    await expect.poll(sent).toContainEqual(expect.stringMatching(/\d+\/\d+\/large.json$/));

    const host = await program.shellOf(await program.window(WindowType.STREAMING));

    await host.evaluate((line, channel) => line.post(channel), IpcChannel.UPLOAD_SDK_LOG);
    await expect.poll(() => archives(program).length).toBe(1);
    const [archive] = archives(program);
    expect(archive).toEqual(expect.arrayContaining(["main.log", "renderer.log", "config.json"]));
    expect(archive?.some((name) => /^screenshot[\d_]+\.png$/.test(name))).toBe(true);
    expect(archive).not.toContain("store.key"); // it opens what config.json keeps sealed

    await sleep(1000); // archives are named by their second
    const ended = once(program.process!, "exit");
    await host.evaluate(
      (line, channel) => line.post(channel, { type: "streaming" }),
      IpcChannel.CLOSE_WINDOW,
    );
    await ended;
    await expect.poll(() => archives(program).length).toBe(2);
  },
  RESTARTS,
);
