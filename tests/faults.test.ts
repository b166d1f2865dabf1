import { setTimeout as sleep } from "node:timers/promises";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";

test("main killed in the middle of a thousand writes loses nothing that was written", async ({
  program,
}) => {
  for (let round = 0; round < 3; round++) {
    const page = await program.window(WindowType.STREAMING);
    let written = 0;
    page.on("console", (line) => {
      written = Number(/^written (\d+)/.exec(line.text())?.[1] ?? written);
    });
    const host = await program.hostOf(page);
    void host
      .evaluate((line, echo) => {
        const file = line.openStore("kill-test");
        // main answers after it has done what came before
        line.on("written", (count) => console.log(`written ${String(count)}`));
        for (let count = 1; count <= 1000; count++) {
          file.change([
            { kind: "set", path: ["count"], value: count },
            { kind: "set", path: ["again"], value: count },
          ]);
          line.post(echo, { event: "written", payload: count });
        }
      }, IpcChannel.SEND_TO_MYSEFT)
      .catch(() => {}); // it dies with main
    await expect.poll(() => written, { timeout: 10_000 }).toBeGreaterThan(0);
    await sleep(Math.random() * 100);
    await program.end("SIGKILL");
    const { count, again } = program.stored("kill-test");
    expect(again).toBe(count);
    expect(count).toBeGreaterThanOrEqual(written);
    await program.start();
  }
});
