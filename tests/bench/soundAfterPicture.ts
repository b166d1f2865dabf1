import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** Milliseconds from each flash in a received stream to the beep that belongs to it, if there is one. */
export async function soundAfterPicture(received: string): Promise<(number | undefined)[]> {
  const picture = "crop=200:200:20:20,blackdetect=d=0.5:pic_th=0.9:pix_th=0.4";
  const filters = ["-vf", picture, "-af", "silencedetect=n=-25dB:d=0.5", "-f", "null", "-"];
  const options = ["-hide_banner", "-i", received, ...filters];
  const { stderr } = await promisify(execFile)("ffmpeg", options, { maxBuffer: 1e9 });
  const times = (pattern: RegExp) =>
    [...stderr.matchAll(pattern)].map(([, time]) => 1000 * Number(time));
  const beeps = times(/silence_end: ([\d.]+)/g);
  return times(/black_end:([\d.]+)/g).map((flash) => {
    const beep = beeps.find((time) => Math.abs(time - flash) < 500);
    return beep === undefined ? undefined : Math.round(beep - flash);
  });
}
