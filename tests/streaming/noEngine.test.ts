/*
 * Kills each engine page shortly after it starts and checks that the host gets a way out, while
 * his presses on the start button are refused and his room stays unopened. Once the killing stops,
 * the same window has to recover without being opened again and go on the air.
 */
import { join } from "node:path";

import { expect, onTestFinished } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { findCommands, tell } from "#platform/system/leftovers.ts";

import { type Program, RESTARTS, test } from "../program.ts";
import { threadNames } from "../threadNames.ts";
import {
  brings,
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const media = mediaFolder();

/** Each one as soon as it has begun; returns what lets the next one live. */
function endEngines({ folders }: Program): () => void {
  // The profile folder is part of the match, so pages of other programs on the machine are left
  // alone.
  const isPage = (command: string) =>
    command.includes("--type=renderer") && command.includes(folders.profile);
  const timer = setInterval(() => {
    // it alone has a worker
    for (const pid of findCommands(isPage))
      if (threadNames(pid).includes("Dedicated")) tell(pid, "SIGKILL");
  }, 50);
  // The test calls this itself, and it runs again when the test finishes, also after a failure.
  // Clearing an interval twice does nothing.
  const stop = () => clearInterval(timer);
  onTestFinished(stop);
  return stop;
}

test(
  "while every engine ends at its start the host reads what he can do, and opens no room without a picture",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    const picture = join(media, "picture.png");
    await drawPicture(picture, [224, 32, 32], 720, 1280);
    await dropFiles(page, [picture]);
    const failure = page.getByRole("alert").filter({ hasText: "系统检测到应用崩溃，请重新启动" });

    const letLive = endEngines(program);
    const start = page.getByRole("button", { name: "立即开播", exact: true });
    // Each press has to bring the failure message; a press without it fails the test.
    const refused = () => brings(page, () => start.click(), "开播初始化失败，请稍后重试");
    await expect.poll(() => program.log).toContain("the engine: awaited");
    await refused(); // also before he can know
    await failure.getByRole("button", { name: "重启" }).waitFor(soon);
    await refused();
    const { lives } = await program.service("state");
    // Still ready and not living: neither of the two refused presses has opened the room.
    expect(lives.map(({ roomStatus }) => roomStatus)).toEqual([LiveRoomStatus.READY]);

    letLive();
    // The alert has to go by itself once an engine survives; nobody presses the restart button.
    await failure.waitFor({ state: "hidden", ...soon });
    await goOnAir(page);
  },
);
