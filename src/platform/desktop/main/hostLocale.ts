import { execFileSync } from "node:child_process";

/**
 * The host's own, or one that every system has where his is C or is not installed: zenity refuses Chinese words
 * there, and Chromium drops a file whose name is Chinese, both without telling anybody.
 */
export function hostLocale(): NodeJS.ProcessEnv {
  const own = { LANG: process.env["LANG"] || "C.UTF-8" };
  return lettersOf(own) === "UTF-8" ? own : { ...own, LC_ALL: "C.UTF-8" };
}

function lettersOf(locale: NodeJS.ProcessEnv): string {
  const env = { ...process.env, ...locale };
  try {
    const answer = execFileSync("locale", ["charmap"], {
      env,
      stdio: ["ignore", "pipe", "ignore"],
    });
    return answer.toString().trim();
  } catch {
    return ""; // no such program
  }
}
