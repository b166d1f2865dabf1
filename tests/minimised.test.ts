import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";

import { beforeAll, expect } from "vitest";

import { test } from "./program.ts";
import { dropFiles, mediaFolder, signedIn, soon } from "./workbenchHost.ts";

const run = promisify(execFile);
const media = mediaFolder();
const voice = join(media, "voice.wav");
process.env["WORKBENCH_BROWSER_SWITCHES"] =
  `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${voice}`;
beforeAll(async () => {
  const words = "aevalsrc='0.3*sin(3000*t)*lt(mod(t,5),1)':d=10"; // a word of a second, then a pause
  await run("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", words, voice]);
});

test(
  "a minimised workbench is sent no pictures and levels, and has both again when it comes back",
  { timeout: 300_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const film = join(media, "moving.mp4");
    const moving = ["-f", "lavfi", "-i", "testsrc2=s=360x640:r=25:d=120", "-pix_fmt", "yuv420p"];
    await run("ffmpeg", ["-v", "error", ...moving, film]);
    await dropFiles(page, [film]);

    const pictures = () =>
      page.locator("#previewContainer").evaluate(
        () =>
          new Promise<number>((resolve) => {
            const seen = new Set<number>();
            const video = document.querySelector("video")!;
            const look = setInterval(() => seen.add(video.currentTime), 20);
            setTimeout(() => {
              clearInterval(look);
              resolve(seen.size);
            }, 1000);
          }),
      );
    const level = page.getByRole("button", { name: /静音$/ }).first();
    const isHeard = async () => {
      const levels = new Set<string | null>();
      for (let look = 0; look < 24; look++) {
        levels.add(await level.getAttribute("style"));
        await page.waitForTimeout(250);
      }
      return levels.size > 1;
    };
    await expect.poll(pictures, soon).toBeGreaterThan(5);
    await expect.poll(isHeard, soon).toBe(true);

    await page.getByRole("button", { name: "最小化" }).click();
    await expect.poll(pictures, soon).toBe(1);
    await expect.poll(isHeard, soon).toBe(false);

    await run("wmctrl", ["-a", "推流"], { env: { ...process.env, DISPLAY: program.display } });
    await expect.poll(pictures, soon).toBeGreaterThan(5);
    await expect.poll(isHeard, soon).toBe(true);
  },
);
