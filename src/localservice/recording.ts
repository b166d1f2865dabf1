import { spawn } from "node:child_process";
import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { Writable } from "node:stream";

export const PLAYLIST = "index.m3u8";
const SECONDS = 2;
const KEPT_SEGMENTS = 150;
const KEPT_PUSHES = 8;
/** Folders that are being written. */
const running = new Set<string>();

interface Recorded {
  liveId: string;
  /** When the push began, in milliseconds since 1970. */
  since: number;
}

/** Under which path of the service the recording is played. */
export function playlistPath({ liveId, since }: Recorded): string {
  return `/watch/${liveId}/stream/${since}/${PLAYLIST}`;
}

/** The file that such a path means. */
export function recordedFile(path: string): string {
  return path.replace(/^.*\/watch\/(\d+)\/stream\/(\d+)\//, "/$2-$1/");
}

/**
 * Keeps the last five minutes of a push as files that a page plays and ffprobe reads. What is written to
 * the result is FLV. Of those that have ended only the newest stay.
 */
export function startRecording(folder: string, { liveId, since }: Recorded): Writable {
  const kept = readdirSync(folder)
    .toSorted()
    .map((name) => join(folder, name));
  const old = kept
    .filter((recording) => !running.has(recording))
    .slice(0, Math.max(0, kept.length + 1 - KEPT_PUSHES));
  for (const recording of old) rmSync(recording, { recursive: true, force: true });
  const cwd = join(folder, `${since}-${liveId}`);
  mkdirSync(cwd);
  running.add(cwd);

  const ffmpeg = spawn(
    "ffmpeg",
    `-analyzeduration 1000000 -f flv -i pipe:0 -c copy -f hls -hls_time ${SECONDS} -hls_list_size ${KEPT_SEGMENTS} -hls_flags delete_segments ${PLAYLIST}`.split(
      " ",
    ),
    { cwd, stdio: ["pipe", "ignore", "ignore"] },
  );
  ffmpeg.on("error", (error) => console.error("Streams are not kept:", error.message));
  ffmpeg.on("close", () => running.delete(cwd));
  ffmpeg.on("exit", (code) => {
    if (code) console.error(`The stream of live ${liveId} held nothing to keep.`);
  });
  // it ends before its input when the stream holds nothing that can be kept
  ffmpeg.stdin.on("error", () => ffmpeg.kill());
  return ffmpeg.stdin;
}

/** The first picture of a piece of a stream, as JPEG; empty when there is none. */
export async function firstPicture(flv: Buffer): Promise<Buffer> {
  const ffmpeg = spawn(
    "ffmpeg",
    "-loglevel error -f flv -i pipe:0 -an -frames:v 1 -q:v 3 -f mjpeg pipe:1".split(" "),
    { stdio: ["pipe", "pipe", "ignore"] },
  );
  ffmpeg.on("error", (error) => console.error("No picture of the stream:", error.message));
  ffmpeg.stdin.on("error", () => ffmpeg.kill());
  ffmpeg.stdin.end(flv);
  return Buffer.concat(await ffmpeg.stdout.toArray());
}
