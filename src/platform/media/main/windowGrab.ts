import type { ChildProcess } from "node:child_process";
import type { ServerResponse } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";

import { openWindowLine } from "#platform/desktop/main/windowLine.ts";
import { chosenWindow } from "#platform/media/main/captureWindows.ts";
import { LastPicture } from "#platform/media/main/lastPicture.ts";
import { type GrabWish, startGrab } from "#platform/media/main/screenGrab.ts";
import { HIDDEN, windowSize } from "#platform/media/main/windowSize.ts";
import { CaptureStatus } from "#platform/media/protocol.ts";

const LOOK_EVERY = 200;
/** By window: an engine that starts while one is minimised has no picture of it. */
const seen = new Map<number, LastPicture>();

/**
 * Sends the pictures of the window that the host has chosen for as long as it is open and somebody takes
 * them: whole, also where others lie over it. One that is minimised stands still, and one with another size
 * goes on with a new file in the same stream. The browser would capture a window, too, but asks the host
 * about each that it does not find. `own` is the process of our own windows.
 */
export async function grabWindow(
  response: ServerResponse,
  id: string,
  own: number | undefined,
  wish: GrabWish,
): Promise<void> {
  const line = await openWindowLine();
  const { client } = line;
  let grab: { size: string; ffmpeg: ChildProcess } | undefined;
  response.on("close", () => {
    grab?.ffmpeg.kill("SIGKILL");
    client.terminate();
  });
  const chosen = await chosenWindow(id, own, line);
  if (!chosen) {
    response.writeHead(CaptureStatus.GONE).end(); // it is asked for again
    return;
  }
  const { handle } = chosen;
  // the window system keeps its picture apart; where it cannot, only what is to be seen is taken
  client.require("composite", (error, composite) => {
    if (!error) composite.RedirectWindow(handle, composite.Redirect.Automatic);
  });
  response.flushHeaders();
  if ((await windowSize(line, handle)) === HIDDEN) response.write(seen.get(handle)?.file ?? "");
  while (!response.destroyed) {
    const size = await windowSize(line, handle);
    if (size === undefined) {
      seen.delete(handle);
      break;
    }
    await chosen.look();
    if (grab && grab.size !== size) {
      if (!grab.ffmpeg.killed) grab.ffmpeg.kill(); // it still finishes its file
    } else if (!grab && size !== HIDDEN && !response.destroyed) {
      const ffmpeg = startGrab({ window: handle }, wish);
      grab = { size, ffmpeg };
      ffmpeg.on("error", () => response.destroy());
      ffmpeg.on("close", () => {
        grab = undefined;
      });
      const picture = new LastPicture();
      seen.set(handle, picture);
      ffmpeg.stdout.on("data", (data: Buffer) => picture.take(data));
      ffmpeg.stdout.pipe(response, { end: false });
    }
    await sleep(LOOK_EVERY);
  }
  response.end();
}
