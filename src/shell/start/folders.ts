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

/** Why the program cannot keep its data there, in a sentence for the user; nothing when it can. */
export function dataFolderProblem({ data }: Folders): string | undefined {
  const probe = join(data, `.writable-${process.pid}`); // several may start at once
  try {
    mkdirSync(data, { recursive: true, mode: 0o700 });
    writeFileSync(probe, "x".repeat(4096)); // a full disk still takes an empty file
    rmSync(probe, { force: true });
    return undefined;
  } catch (error) {
    const reason = isDiskTrouble(error)
      ? "the disk is full or read-only"
      : (error as Error).message;
    return `The data folder ${data} cannot be written: ${reason}. WORKBENCH_DATA can name another.`;
  }
}

/** The same for the host. */
export const DISK_WORDS = "磁盘已满或无法写入，程序无法保存数据。请清理磁盘空间后重新打开。";

/** Whether a write failed for want of room or rights. */
export function isDiskTrouble(error: unknown): boolean {
  const codes = ["ENOSPC", "EDQUOT", "EROFS", "EACCES", "EPERM"];
  return codes.includes(String((error as NodeJS.ErrnoException).code));
}
