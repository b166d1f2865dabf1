import { createWriteStream, mkdirSync } from "node:fs";
import { join } from "node:path";

import { reachLocalhostNames } from "#platform/system/localhostNames.ts";
import { fetchUpdate } from "#services/update/fetchUpdate.ts";
import { installPackage } from "#services/update/installPackage.ts";

/**
 * Runs when the program ends: brings the newer version and installs it for the next start. Its folders come
 * with its environment, who asks and for what version with its arguments.
 */
const { UPDATES_FOLDER = "", VERSIONS_FOLDER = "", LOGS_FOLDER = "" } = process.env;
mkdirSync(LOGS_FOLDER, { recursive: true });
const log = createWriteStream(join(LOGS_FOLDER, "downloader_silent.log")); // of the last time
const say = (...words: unknown[]) =>
  void log.write(`[${new Date().toISOString()}] ${words.join(" ")}\n`);
const valueOf = (flag: string) => process.argv[process.argv.indexOf(flag) + 1] ?? "";

reachLocalhostNames();
try {
  const version = valueOf("-currentversion");
  say("newer than", version);
  const update = await fetchUpdate({
    asker: { uid: valueOf("-uid"), version },
    folder: UPDATES_FOLDER,
    onFound: (latest) => say("found", latest.version),
  });
  if (update) {
    say("installing", update.latest.version);
    await installPackage(update.archive, update.latest.version, VERSIONS_FOLDER);
    say("installed", update.latest.version);
  }
} catch (error) {
  say((error as Error).stack);
  process.exitCode = 1;
}
log.end();
