import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";

import { processMark } from "#platform/system/processMark.ts";

/** Everything that the program writes lies in `data`, in the places where its pages look for it. */
export type Folders = ReturnType<typeof programFolders>;

const APP_NAME = "brivo";

export function programFolders(environment: NodeJS.ProcessEnv = process.env) {
  const shared = environment["XDG_DATA_HOME"] || join(homedir(), ".local/share");
  const data = environment["WORKBENCH_DATA"] || join(shared, APP_NAME);
  const userData = join(data, "AppData/Roaming", APP_NAME);
  const temp = join(userData, "temp");
  return {
    /** Stands for the home folder where the program's rules name one. */
    data,
    /** The store files. */
    userData,
    /** Chromium's own. */
    profile: join(data, "chromium"),
    /** What the desktop layer keeps for itself. */
    desktop: join(data, "desktop"),
    /** Later versions of the program, and their packages on the way. */
    versions: join(data, "versions"),
    updates: join(data, "updates"),
    /** Logs of what runs beside the program. */
    nativeLogs: join(data, "AppData/Roaming/ovlive/logs"),
    logs: join(userData, "logs"),
    crashLogs: join(userData, "crashLogs"),
    downloads: join(userData, "downloads"),
    /** Until the host chooses another. */
    recordings: join(data, "Videos"),
    temp,
    requestCache: join(temp, "requestCache"),
  };
}

/** One of these stands in the command line of every process that runs for these folders. */
export function processSigns({ data, profile }: Folders): readonly string[] {
  return [processMark(data), `--user-data-dir=${profile}`];
}

/** Why the program cannot keep its data there: for a developer and for the host. Nothing when it can. */
export function dataFolderProblem({ data }: Folders) {
  const probe = join(data, `.writable-${process.pid}`); // several may start at once
  try {
    mkdirSync(data, { recursive: true, mode: 0o700 });
    writeFileSync(probe, "x".repeat(4096)); // a full disk still takes an empty file
    rmSync(probe, { force: true });
    return undefined;
  } catch (error) {
    const reason = (error as Error).message;
    return {
      text: `The data folder ${data} cannot be written: ${reason}. WORKBENCH_DATA can name another.`,
      words: `${diskWords(error) ?? "程序无法保存数据。"}\n${data}`,
    };
  }
}

const FULL = ["ENOSPC", "EDQUOT"];
const FORBIDDEN = ["EROFS", "EACCES", "EPERM"];

const codeOf = (error: unknown) => String((error as NodeJS.ErrnoException).code);

/** Whether a write failed for want of room or rights. */
export function isDiskTrouble(error: unknown): boolean {
  return [...FULL, ...FORBIDDEN].includes(codeOf(error));
}

/** What the host can do about such a write; nothing where the cause is another. */
export function diskWords(error: unknown): string | undefined {
  if (FULL.includes(codeOf(error))) return "磁盘已满，程序无法保存数据。请清理磁盘空间后重新打开。";
  if (FORBIDDEN.includes(codeOf(error)))
    return "没有写入权限，程序无法保存数据。请检查文件夹的权限后重新打开。";
  return undefined;
}
