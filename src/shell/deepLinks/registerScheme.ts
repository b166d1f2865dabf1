import { execFile } from "node:child_process";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Logger } from "#common/logger.ts";
import { SCHEME } from "#shell/deepLinks/schemeUrl.ts";

/** Makes this program the one that the desktop starts for links of its scheme. */
export async function registerScheme(mainScript: string, log: Logger): Promise<void> {
  const folder = join(
    process.env["XDG_DATA_HOME"] || join(homedir(), ".local/share"),
    "applications",
  );
  const name = `${SCHEME}.desktop`;
  const entry = `[Desktop Entry]
Type=Application
Name=Orvessa直播主播工作台
Exec=${[process.execPath, mainScript].map(quoted).join(" ")} %u
MimeType=x-scheme-handler/${SCHEME};
NoDisplay=true
`;
  const file = join(folder, name);
  try {
    const known = await readFile(file, "utf8").catch(() => "");
    if (known === entry) return;
    await mkdir(folder, { recursive: true });
    await writeFile(file, entry);
    await promisify(execFile)("xdg-mime", ["default", name, `x-scheme-handler/${SCHEME}`]);
    log.info("[initSchema] setAsDefaultProtocolClient success");
  } catch (error) {
    log.info("[initSchema] initSchema error ", error);
    await rm(file, { force: true }); // the next start tries again
  }
}

/**
 * As the desktop's own rules for `Exec` want it, and plain where they allow it: `xdg-open` reads the file itself
 * on desks without a service for that, and knows no quotes.
 */
function quoted(argument: string): string {
  if (/^[\p{L}\p{N}/._+@:,-]+$/u.test(argument)) return argument;
  return `"${argument.replaceAll(/["`$\\]/g, "\\$&").replaceAll("%", "%%")}"`;
}
