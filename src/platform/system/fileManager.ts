import { execFile } from "node:child_process";
import { stat } from "node:fs/promises";
import { dirname } from "node:path";
import { pathToFileURL } from "node:url";
import { promisify } from "node:util";

const run = promisify(execFile);

/** Opens a folder, or a file's folder with the file selected. */
export async function showInFileManager(path: string): Promise<void> {
  if ((await stat(path)).isDirectory()) {
    await run("xdg-open", [path]);
    return;
  }
  const manager = "org.freedesktop.FileManager1";
  try {
    const call = ["--dest", manager, "--object-path", `/${manager.replaceAll(".", "/")}`];
    const files = JSON.stringify([pathToFileURL(path).href]);
    await run("gdbus", [
      "call",
      "--session",
      ...call,
      "--method",
      `${manager}.ShowItems`,
      files,
      "",
    ]);
  } catch {
    await run("xdg-open", [dirname(path)]); // not every file manager can select
  }
}
