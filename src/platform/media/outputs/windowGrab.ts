import type { ServerResponse } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";

import { LastPicture } from "#platform/media/outputs/lastPicture.ts";
import { type GrabWish, startGrab } from "#platform/media/outputs/screenGrab.ts";
import { HIDDEN, windowLine, windowSize } from "#platform/media/outputs/windowSizes.ts";

const LOOK_EVERY = 200;
/** By window: an engine that starts while one is minimised has no picture of it. */
const seen = new Map<string, LastPicture>();

/**
 * Sends a window's pictures for as long as it is open and somebody takes them: whole, also where others lie
 * over it. One that is minimised stands still, and one with another size goes on with a new file in the same
 * stream. The browser would capture a window, too, but asks the host about each that it does not find.
 */
export async function grabWindow(
  response: ServerResponse,
  window: string,
  wish: GrabWish,
): Promise<void> {
  const client = await windowLine();
  // the window system keeps its picture apart; where it cannot, only what is to be seen is taken
  client.require("composite", (error, composite) => {
    if (!error) composite.RedirectWindow(Number(window), composite.Redirect.Automatic);
  });
  let grab: { size: string; end(): void } | undefined;
  response.on("close", () => {
    grab?.end();
    client.terminate();
  });
  response.flushHeaders();
  if ((await windowSize(client, window)) === HIDDEN) response.write(seen.get(window)?.file ?? "");
  while (!response.destroyed) {
    const size = await windowSize(client, window);
    if (size === undefined) {
      seen.delete(window);
      break;
    }
    if (grab && grab.size !== size) grab.end();
    else if (!grab && size !== HIDDEN) {
      const ffmpeg = startGrab({ window }, wish);
      grab = { size, end: () => ffmpeg.killed || ffmpeg.kill() }; // it still finishes its file
      ffmpeg.on("error", () => response.destroy());
      ffmpeg.on("close", () => {
        grab = undefined;
      });
      const picture = new LastPicture();
      seen.set(window, picture);
      ffmpeg.stdout.on("data", (data: Buffer) => picture.take(data));
      ffmpeg.stdout.pipe(response, { end: false });
    }
    await sleep(LOOK_EVERY);
  }
  response.end();
}
