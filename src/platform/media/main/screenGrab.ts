import { spawn } from "node:child_process";
import type { ServerResponse } from "node:http";
import type { Readable } from "node:stream";

import type { Display } from "#platform/desktop/main/contract.ts";

export interface GrabWish {
  readonly fps: number;
  readonly withPointer: boolean;
  /** What the process is called. */
  readonly name: string;
}

/** A whole screen, or a window by its handle. */
type Target = { readonly display: Display } | { readonly window: number };

const BROADCAST =
  "scale=trunc(iw/2)*2:trunc(ih/2)*2:out_color_matrix=bt709:out_range=tv,format=yuv420p";
/** A whole picture each second, however few there are: who is late goes on with the next one. */
const LIVE_FLV = (
  "-c:v libx264 -preset ultrafast -tune zerolatency -crf 16 -force_key_frames expr:gte(t,n_forced) " +
  "-colorspace bt709 -color_primaries bt709 -color_trc bt709 -color_range tv -flush_packets 1 -f flv pipe:1"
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
  return spawn("ffmpeg", ["-v", "error", "-nostdin", ...input, "-vf", BROADCAST, ...LIVE_FLV], {
    argv0: name,
    stdio: ["ignore", "pipe", "ignore"],
  });
}

/** Timed as they come: on a busy machine some are left out, and the others must not come later and later. */
const FROM_GSTREAMER =
  "-use_wallclock_as_timestamps 1 -f yuv4mpegpipe -i pipe:0 -fps_mode vfr " +
  `-vf setparams=colorspace=bt709:range=tv,${BROADCAST}`;

/** The same of a stream of PipeWire's, which only GStreamer reads. `pictures` is closed when none come any more. */
export function startStreamGrab(
  node: number,
  { fps, name }: GrabWish,
): { readonly pictures: Readable; kill(): void } {
  const ffmpeg = spawn("ffmpeg", ["-v", "error", ...FROM_GSTREAMER.split(" "), ...LIVE_FLV], {
    argv0: name,
    stdio: ["pipe", "pipe", "ignore"],
  });
  const pipeline = [
    // a desktop that stands still gives no pictures: the last one comes again
    `pipewiresrc path=${node} do-timestamp=true keepalive-time=${Math.round(1000 / fps)}`,
    `videorate ! video/x-raw,framerate=${fps}/1`,
    "videoconvert ! video/x-raw,format=I420,colorimetry=bt709",
    "queue leaky=downstream max-size-buffers=1",
    "y4menc ! fdsink",
  ].join(" ! ");
  const reader = spawn("gst-launch-1.0", ["-q", ...pipeline.split(" ")], {
    argv0: name,
    stdio: ["ignore", ffmpeg.stdin, "ignore"],
  });
  ffmpeg.stdin.destroy(); // the reader has it now, and its end is the end of the pictures
  const kill = () => {
    reader.kill("SIGKILL");
    ffmpeg.kill("SIGKILL");
  };
  for (const child of [reader, ffmpeg]) child.on("error", kill); // it is not installed
  return { pictures: ffmpeg.stdout, kill };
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
