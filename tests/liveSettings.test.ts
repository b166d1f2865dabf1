import { execFile } from "node:child_process";
import { rmSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { afterAll, expect, vi } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { test } from "./program.ts";
import { dropFiles, drawPicture, makeLive, mediaFolder, signedIn, soon } from "./workbenchHost.ts";

const media = mediaFolder();
afterAll(() => rmSync(media, { recursive: true, force: true }));

const run = promisify(execFile);

async function choose(settings: Page, name: string, choice: string): Promise<void> {
  await settings.getByRole("combobox", { name, exact: true }).click();
  await settings.getByRole("option", { name: choice, exact: true }).click();
}

/** Size and rate of what the service receives. */
async function probe(recording: string): Promise<string> {
  const entries = ["-select_streams", "v", "-show_entries", "stream=width,height,avg_frame_rate"];
  const { stdout } = await run("ffprobe", ["-v", "error", ...entries, "-of", "csv=p=0", recording]);
  return stdout.trim().split("\n")[0] ?? "";
}

test(
  "what the host sets is what his viewers get, and stays as it is while he is on air",
  { timeout: 400_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const picture = join(media, "picture.png");
    await drawPicture(picture, [200, 40, 40], 720, 1280);
    await dropFiles(page, [picture]);
    await page.getByRole("button", { name: "直播设置" }).click();
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING);
    await choose(settings, "输出分辨率", "720P");
    await choose(settings, "帧率", "20");
    await settings.getByRole("tab", { name: "自定义设置" }).click();
    await settings.getByRole("checkbox", { name: "应用退出前默认退出登录" }).check();

    await makeLive(page);
    await page.getByRole("button", { name: "立即开播" }).click(soon);
    await vi.waitFor(
      async () => {
        const { pushes } = await program.service("state");
        expect(await probe(pushes[0]?.recording ?? "")).toBe("720,1280,20/1");
      },
      { timeout: 90_000, interval: 2000 },
    );
    await settings.getByRole("tab", { name: "视频" }).click();
    for (const name of ["输出分辨率", "帧率"])
      expect(await settings.getByRole("combobox", { name }).isDisabled()).toBe(true);
    await settings.getByRole("tab", { name: "音频" }).click();
    expect(await settings.getByRole("button", { name: "同步" }).isEnabled()).toBe(true);
    expect(program.stored("config")["is-logout-when-app-exit"]).toBe(true);
  },
);
