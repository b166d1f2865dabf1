import { spawn } from "node:child_process";
import type { ServerResponse } from "node:http";

import type { Display } from "#platform/desktop/main/contract.ts";

export interface GrabWish {
  readonly fps: number;
  readonly withPointer: boolean;
  /** What the process is called. */
  readonly name: string;
}

/** A whole screen, or a window by its handle. */
type Target = { readonly display: Display } | { readonly window: number };

/** A whole picture each second, however few there are: who is late goes on with the next one. */
const LIVE_FLV = (
  "-vf scale=trunc(iw/2)*2:trunc(ih/2)*2:out_color_matrix=bt709:out_range=tv,format=yuv420p -c:v libx264 -preset ultrafast " +
  "-tune zerolatency -crf 16 -force_key_frames expr:gte(t,n_forced) -colorspace bt709 -color_primaries bt709 -color_trc bt709 " +
  "-color_range tv -flush_packets 1 -f flv pipe:1"
).split(" ");

/**
 * Sends a screen's pictures for as long as somebody takes them. The browser itself would capture one too,
 * but with several screens it asks the host which one he means.
 */
export function grabScreen(response: ServerResponse, display: Display, wish: GrabWish): void {
  const ffmpeg = startGrab({ display }, wish);
  ffmpeg.on("error", () => response.destroy());
  ffmpeg.stdout.pipe(response);
  response.on("close", () => ffmpeg.kill("SIGKILL"));
}

/**
 * Writes what it sees as FLV until it is ended, or until a window has gone or has another size. Whoever no longer
 * reads it ends it by force: it would wait for ever to finish its file.
 */
export function startGrab(target: Target, { fps, withPointer, name }: GrabWish) {
  const input = [
    "-f",
    "x11grab",
    "-draw_mouse",
    withPointer ? "1" : "0",
    "-framerate",
    String(fps),
    ...("window" in target ? ofWindow(target.window) : ofDisplay(target.display)),
  ];
  return spawn("ffmpeg", ["-v", "error", "-nostdin", ...input, ...LIVE_FLV], {
    argv0: name,
    stdio: ["ignore", "pipe", "ignore"],
  });
}

function ofDisplay({ bounds, scaleFactor }: Display): string[] {
  const [x, y, width, height] = [bounds.x, bounds.y, bounds.width, bounds.height].map(
    (length) => 2 * Math.round((length * scaleFactor) / 2),
  );
  return ["-video_size", `${width}x${height}`, "-i", `${process.env["DISPLAY"]}+${x},${y}`];
}

const ofWindow = (handle: number): string[] => [
  "-window_id",
  String(handle),
  "-i",
  process.env["DISPLAY"] ?? "",
];
