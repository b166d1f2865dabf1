import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** As the program's own windows, as far as the system has it. */
const LOOK = { LANGUAGE: "zh_CN:zh", GTK_THEME: "Adwaita:dark" };

/**
 * For windows of the system's own. Zenity refuses Chinese words where the host's locale is C or is not
 * installed: it gets one then that every system has.
 */
export async function dialogEnvironment(): Promise<NodeJS.ProcessEnv> {
  const env = { LANG: "C.UTF-8", ...process.env };
  const letters = await promisify(execFile)("locale", ["charmap"], { env }).then(
    ({ stdout }) => stdout.trim(),
    () => "", // no such program
  );
  return { ...env, ...LOOK, ...(letters !== "UTF-8" && { LC_ALL: "C.UTF-8" }) };
}
