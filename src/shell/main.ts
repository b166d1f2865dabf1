import { basename, join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";

import { countTry, newerVersion } from "#platform/system/installedVersions.ts";
import { dataFolderProblem, programFolders } from "#shell/start/folders.ts";
import { ownVersion } from "#shell/start/ownVersion.ts";
import { tellHost } from "#shell/start/tellHost.ts";

/** Where the program begins: an update lies in a folder of its own and runs in place of this version. */
const folders = programFolders();
const problem = dataFolderProblem(folders);
if (problem) {
  console.error(problem.text);
  await tellHost(problem.words);
  process.exit(1);
}
/** What the desktop starts also after later updates. */
process.env["WORKBENCH_LAUNCHER"] ??= fileURLToPath(import.meta.url);
const begin = () => import("#shell/begin.ts");
const newer = newerVersion(folders.versions, ownVersion);
if (newer) {
  console.log(`An update runs in place of this version: ${newer}`);
  const main = pathToFileURL(join(newer, "dist/main/main.js")).href;
  await import(/* @vite-ignore */ main).catch((error: unknown) => {
    console.error("The update cannot be loaded, the version before runs on:", error);
    countTry(folders.versions, () => basename(newer));
    return begin();
  });
} else await begin();
