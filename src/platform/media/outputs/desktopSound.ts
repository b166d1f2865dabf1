import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { DESKTOP_SOUND_INPUT } from "#platform/media/protocol.ts";

const SOURCE = "workbench_desktop";

/**
 * The browser records no speakers, only inputs: where the machine has a sound server, what its speakers
 * play becomes an input. Completes with what takes it away again.
 */
export async function offerDesktopSound(): Promise<() => Promise<void>> {
  try {
    await removeOld(); // a program that was killed left its own
    const [speakers, microphone] = [
      await pactl("get-default-sink"),
      await pactl("get-default-source"),
    ];
    const module = await pactl(
      "load-module",
      "module-remap-source",
      `master=${speakers}.monitor`,
      `source_name=${SOURCE}`,
      `source_properties=device.description=${DESKTOP_SOUND_INPUT}`,
    );
    // on a machine without a microphone the server takes the new input for one
    await pactl("set-default-source", microphone);
    return async () => {
      await pactl("unload-module", module).catch(() => {}); // it ended with the sound server
    };
  } catch {
    return async () => {}; // no sound server, or one without speakers
  }
}

async function removeOld(): Promise<void> {
  for (const line of (await pactl("list", "short", "modules")).split("\n"))
    if (line.includes(`source_name=${SOURCE}`))
      await pactl("unload-module", line.split("\t")[0] ?? "");
}

async function pactl(...options: string[]): Promise<string> {
  const { stdout } = await promisify(execFile)("pactl", options, { timeout: 3000 });
  return stdout.trim();
}
