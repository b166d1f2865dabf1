import { readdir, stat } from "node:fs/promises";
import { extname, join } from "node:path";

import type { GatheredFile } from "#services/support/protocol.ts";

/** Where the program and what runs beside it leave their logs. */
export interface LogFolders {
  /** Stands for the home folder where the program's rules name one. */
  data: string;
  userData: string;
  logs: string;
  crashLogs: string;
}

export interface LogChoice {
  folders: LogFolders;
  /** Kilobytes: a larger file stays where it is. */
  limit: number;
  /** These are taken whatever their date. */
  keptNames: readonly string[];
  /** Beneath the home folder, beside the usual ones. */
  moreFolders?: readonly string[];
  log: { info(...values: unknown[]): void };
}

const EXTENSIONS = [".log", ".dmp", ".txt", ".json", ".ini", ".bak"];
/** What runs beside the program writes a file an hour; only the last ones tell of now. */
const BESIDE = [
  "AppData/Roaming/ovlive/logs",
  "AppData/Roaming/ovlive/basic",
  "AppData/Roaming/ovlive/scenes",
  "AppData/Roaming/ovlive/data",
  "AppData/Roaming/ovlive",
  "AppData/Local/yqsdk/logs",
];

export const KEPT_NAMES = ["source_", "downloader_", "未命名", "crash", "config.json"];

type Wish = (name: string) => boolean;
const all: Wish = () => true;

/** Everything that tells what the program has done lately. */
export async function getAllLogFiles(choice: LogChoice): Promise<GatheredFile[]> {
  const { folders, keptNames, moreFolders = [] } = choice;
  const isRecent: Wish = (name) =>
    keptNames.some((kept) => name.includes(kept)) || isOfLastHours(name);
  const sources: (readonly [folder: string, isWanted: Wish])[] = [
    ...BESIDE.map((folder) => [join(folders.data, folder), isRecent] as const),
    [folders.logs, all],
    [folders.userData, (name) => name.endsWith(".json") && isRecent(name)],
    [folders.crashLogs, all],
    ...moreFolders.map((folder) => [join(folders.data, folder), all] as const),
  ];
  const found = await Promise.all(
    sources.map(([folder, isWanted]) => getLogs(choice, folder, isWanted)),
  );
  return found.flat();
}

/** Files directly in the folder. */
async function getLogs(
  { limit, log }: LogChoice,
  folder: string,
  isWanted: (name: string) => boolean,
): Promise<GatheredFile[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []); // never made
  const files: GatheredFile[] = [];
  for (const entry of entries) {
    const { name } = entry;
    const isLog = EXTENSIONS.includes(extname(name)) && !name.includes("released");
    if (entry.isDirectory() || !isLog || !isWanted(name)) continue;
    const file = join(folder, name);
    const size = (await stat(file).catch(() => undefined))?.size; // it may just have been renamed
    if (size === undefined) continue;
    if (size / 1024 <= limit) files.push({ rootPath: folder, file });
    else log.info(`[Error too large file]: ${file} ${size / 1024}KB`);
  }
  return files;
}

const PREFIX =
  /^(main_|checkutils_|yqsdk_|alpha_|Pyxo_|OvliveSDK_Client_|OvliveSDK_Server_|OVLiveCrashDumper_)/;

/** By the hour in its name: `main_2024_03_05_09.log`. */
export function isOfLastHours(name: string, now = Date.now()): boolean {
  const hour = name.replace(/\.[^.]*$/, "").replace(PREFIX, "");
  const [, year, month, day, at] = /^(\d{4})_(\d{1,2})_(\d{1,2})_(\d{1,2})$/.exec(hour) ?? [];
  if (!year) return false;
  const begun = new Date(Number(year), Number(month) - 1, Number(day), Number(at)).getTime();
  return Math.floor((now - begun) / 3_600_000) <= 1;
}
