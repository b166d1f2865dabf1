import { once } from "node:events";
import { rmSync, writeFileSync } from "node:fs";

import { expect } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { processAlive } from "#platform/system/processes.ts";

import { RESTARTS, test } from "../program.ts";

test(
  "a version that may not run on is updated from its own window",
  async ({ program }) => {
    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
    const newest = {
      version: "7.22.0",
      minVersion: "7.22.0",
      changeLog: "直播间更稳定\r\n混音器：静音的设备用红色标出",
    };
    await program.service("publishVersion", newest);
    await program.service("damageVersion");
    await program.end("SIGKILL"); // else it updates itself while it ends
    const { versions } = program.folders;
    writeFileSync(versions, "no folder");
    await program.start();
    const updater = await program.window(WindowType.CLIENT_UPDATER);
    await updater.getByText("7.22.0 版本功能更新说明").waitFor();
    expect(await updater.locator("main p").allInnerTexts()).toHaveLength(2);
    const ended = once(program.process!, "exit");
    const update = updater.getByRole("button", { name: "立即更新" });
    await update.click();
    // what cannot be had now comes as soon as it can
    await updater.getByText("正在下载...").waitFor();
    await expect.poll(() => program.log).toContain("its digest differs");
    await program.service("publishVersion", newest);
    await updater.getByText("安装失败，请重试").waitFor();
    await updater.screenshot({ path: "test-results/updater.png" });
    rmSync(versions);
    await update.click();
    await ended;
    // it comes again by itself, as another process
    const running = () => program.stored("config");
    await expect.poll(() => running()[StoreKey.APP_VERSION]).toBe("7.22.0");
    const pid = Number(running()[StoreKey.MAIN_PROCESS_PID]);
    process.kill(pid, "SIGTERM");
    await expect.poll(() => processAlive(pid)).toBe(false);
  },
  RESTARTS,
);
