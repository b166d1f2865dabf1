import { execFile } from "node:child_process";
import { rename, rm } from "node:fs/promises";
import { promisify } from "node:util";

const ONLY_SOUND = "-vn -map 0:a:0 -c:a aac -b:a 128k -f adts".split(" ");

/** Writes the sound of a media file into a file of its own (AAC). Fails with ffmpeg's reason. */
export async function separateSound(source: string, target: string): Promise<void> {
  const unfinished = `${target}.new`;
  try {
    const input = ["-v", "error", "-nostdin", "-y", "-i", `file:${source}`];
    await promisify(execFile)("ffmpeg", [...input, ...ONLY_SOUND, `file:${unfinished}`]);
    await rename(unfinished, target);
  } catch (error) {
    await rm(unfinished, { force: true });
    const { stderr = "" } = error as { stderr?: string };
    throw new Error(stderr.trim().split("\n")[0] || String(error), { cause: error });
  }
}
