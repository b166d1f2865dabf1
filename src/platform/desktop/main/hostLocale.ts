import { spawnSync } from "node:child_process";

/**
 * The host's own, or one that every system has where his is C or is not installed: zenity refuses Chinese words
 * there, and Chromium drops a file whose name is Chinese, both without telling anybody.
 */
export function hostLocale(): NodeJS.ProcessEnv {
  const own = { LANG: process.env["LANG"] || "C.UTF-8" };
  return canWriteChinese({ ...process.env, ...own }) ? own : { ...own, LC_ALL: "C.UTF-8" };
}

/** One part of it that is not installed is enough, and GTK takes none; "locale" complains then. */
function canWriteChinese(env: NodeJS.ProcessEnv): boolean {
  const { stdout, stderr } = spawnSync("locale", ["charmap"], { env, encoding: "utf8" });
  return stdout === "UTF-8\n" && stderr === "";
}
