import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, rename, rm, stat, utimes } from "node:fs/promises";
import { constants, setPriority } from "node:os";
import { join } from "node:path";

interface FilmWish {
  /** The host's own: it stays as it is. */
  readonly film: string;
  readonly folder: string;
  /** What ffmpeg does with it. */
  readonly options: readonly string[];
  /** Tells one way of making a film from another; one made earlier is taken again. */
  readonly kind?: string;
  /** Beyond it there is no use in it. */
  readonly largest?: number;
  /** Hears how many seconds of it are written. */
  readonly onProgress?: (seconds: number) => void;
  readonly signal?: AbortSignal;
}

/** Writes an MP4 file of a film, once for each, and gives its path. Fails with ffmpeg's reason. */
export async function writeFilm(wish: FilmWish): Promise<string> {
  const { film, folder, options, kind = "", largest = Infinity, onProgress, signal } = wish;
  const target = await placeOf(film, folder, kind);
  if (existsSync(target)) {
    await utimes(target, new Date(), new Date()); // it is wanted again
    return target;
  }
  await mkdir(folder, { recursive: true });
  const unfinished = `${target}.${process.pid}.new`;
  try {
    const input = ["-v", "error", "-nostdin", "-y", "-progress", "pipe:1", "-i", `file:${film}`];
    const output = ["-movflags", "+faststart", "-f", "mp4", `file:${unfinished}`];
    await work([...input, ...options, ...output], onProgress, signal);
    if ((await stat(unfinished)).size >= largest) throw new Error("it is as small as it can be");
    await rename(unfinished, target);
    return target;
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  }
}

/** Another film under the same name has another place. */
export async function placeOf(film: string, folder: string, kind = ""): Promise<string> {
  const { size, mtimeMs } = await stat(film);
  const name = createHash("sha256").update(`${film} ${size} ${mtimeMs}${kind}`).digest("hex");
  return join(folder, `${name.slice(0, 24)}.mp4`);
}

function work(
  options: readonly string[],
  onProgress: FilmWish["onProgress"],
  signal: AbortSignal | undefined,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const ffmpeg = spawn("ffmpeg", options, { stdio: ["ignore", "pipe", "pipe"], signal });
    // the live comes first
    if (ffmpeg.pid) setPriority(ffmpeg.pid, constants.priority.PRIORITY_LOW);
    let words = "";
    ffmpeg.stderr.on("data", (text: Buffer) => {
      words = (words + text.toString()).slice(-1000);
    });
    ffmpeg.stdout.on("data", (text: Buffer) => {
      const written = /out_time_us=(\d+)/.exec(text.toString())?.[1];
      if (written) onProgress?.(Number(written) / 1e6);
    });
    ffmpeg.on("error", reject);
    ffmpeg.on("close", (code) => {
      if (code === 0) resolve();
      else reject(new Error(words.trim().split("\n").at(-1) || `ffmpeg has ended with ${code}`));
    });
  });
}
