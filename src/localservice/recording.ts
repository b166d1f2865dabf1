import { spawn } from "node:child_process";
import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { Writable } from "node:stream";

const SECONDS = 2;
const KEPT_SEGMENTS = 150;
const KEPT_PUSHES = 3;
export const PLAYLIST = "index.m3u8";

/**
 * Keeps the last five minutes of a push as files that a page plays and ffprobe reads. Each push of a live
 * has a folder of its own, named after its time; older ones go.
 */
export function startRecording(folderOfLive: string): { folder: string; input: Writable } {
  mkdirSync(folderOfLive, { recursive: true });
  for (const old of pushesIn(folderOfLive).slice(0, 1 - KEPT_PUSHES))
    rmSync(join(folderOfLive, old), { recursive: true, force: true });
  const folder = join(folderOfLive, String(Date.now()));
  mkdirSync(folder);

  const ffmpeg = spawn(
    "ffmpeg",
    // prettier-ignore
    [
      "-loglevel", "fatal", "-analyzeduration", "1000000", "-f", "flv", "-i", "pipe:0",
      "-c", "copy", "-f", "hls", "-hls_time", String(SECONDS),
      "-hls_list_size", String(KEPT_SEGMENTS), "-hls_flags", "delete_segments", PLAYLIST,
    ],
    { cwd: folder, stdio: ["pipe", "ignore", "inherit"] },
  );
  ffmpeg.on("error", (error) => console.error("The stream is not kept:", error.message));
  // it ends before its input when the stream holds nothing that can be kept
  ffmpeg.stdin.on("error", () => ffmpeg.kill());
  return { folder, input: ffmpeg.stdin };
}

/** Oldest first. */
export function pushesIn(folderOfLive: string): string[] {
  return readdirSync(folderOfLive).toSorted();
}

/** The first picture of a piece of a stream, as JPEG. */
export async function firstPicture(flv: Buffer): Promise<Buffer> {
  const ffmpeg = spawn(
    "ffmpeg",
    "-loglevel error -f flv -i pipe:0 -an -frames:v 1 -q:v 3 -f mjpeg pipe:1".split(" "),
    { stdio: ["pipe", "pipe", "ignore"] },
  );
  ffmpeg.stdin.on("error", () => ffmpeg.kill());
  ffmpeg.stdin.end(flv);
  return Buffer.concat(await ffmpeg.stdout.toArray());
}
