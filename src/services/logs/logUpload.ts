import { readdir, readFile, rm } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import { promisify } from "node:util";

import dayjs from "dayjs";
import { type AsyncZippable, zip } from "fflate";

import { settings } from "#common/settings.ts";
import type { LogFolders } from "#services/logs/logFiles.ts";
import type { GatheredFile } from "#services/support/protocol.ts";

/** Whose logs they are. */
export interface LogOwner {
  loginId: string;
  liveId: string;
  /** "main" or "sub" while two devices push one live. */
  stream: string;
  version: string;
  isPre: boolean;
}

interface LogUploadOptions {
  files: readonly GatheredFile[];
  owner: LogOwner;
  folders: LogFolders;
  log: { info(...values: unknown[]): void };
}

const APP_ID = "125";

/** Packs the files into one archive and hands it to the service. Answers its address there. */
export async function uploadLogs({
  files,
  owner,
  folders,
  log,
}: LogUploadOptions): Promise<string> {
  const name = archiveName(owner);
  const archive = await pack(files);
  log.info("[log collector]log collector path:", name, archive.length);
  const address = await getUploadUrl(owner, name);
  const response = await fetch(address, {
    method: "PUT",
    headers: { "Content-Type": "application/octet-stream", "Cache-Control": "no-cache" },
    body: archive as Uint8Array<ArrayBuffer>,
  });
  if (!response.ok) throw new Error(`the upload was answered with ${response.status}`);
  const remote = address.replace(/\?.*/, "");
  log.info("[log collector]remote log zip file path:", remote);
  await forgetUploaded(folders);
  return remote;
}

function archiveName({ stream, liveId, loginId, version }: LogOwner, now = new Date()) {
  const time = dayjs(now).format("YYYY_MM_DD_HH_mm_ss");
  return `${stream && `${stream}_`}${liveId || loginId}_${time}_${version}.zip`;
}

async function pack(files: readonly GatheredFile[]): Promise<Uint8Array> {
  const content: AsyncZippable = {};
  for (const { file } of files) {
    const bytes = await readFile(file).catch(() => undefined); // it may just have been renamed
    if (bytes) content[freeName(basename(file), content)] = bytes;
  }
  return promisify<AsyncZippable, Uint8Array>(zip)(content);
}

/** Files of the same name come from different folders. */
function freeName(name: string, taken: AsyncZippable): string {
  const extension = extname(name);
  let free = name;
  for (let number = 2; Object.hasOwn(taken, free); number++)
    free = `${name.slice(0, name.length - extension.length)}-${number}${extension}`;
  return free;
}

async function getUploadUrl(owner: LogOwner, fileName: string): Promise<string> {
  const { version, isPre } = owner;
  const host = isPre ? settings.logPreAddress : settings.logAddress;
  const userId = owner.loginId || version;
  const response = await fetch(`${host}/api/open/log/getOSSUploadUrl`, {
    method: "POST",
    headers: { "Content-Type": "application/json; charset=utf-8", "Cache-Control": "no-cache" },
    body: JSON.stringify({ args: [{ userId, appId: APP_ID, version, fileName }] }),
  });
  const answer = (await response.json()) as { success?: boolean; data?: string; error?: string };
  if (!answer.success || !answer.data) throw new Error(answer.error ?? "no upload address");
  return answer.data;
}

/** Pictures were taken for this upload alone; old logs of the support process have been told. */
async function forgetUploaded({ logs, data }: LogFolders): Promise<void> {
  for (const folder of [
    join(logs, "screenshots"),
    join(data, "AppData/Roaming/ovlive/pictures/filter"),
  ])
    for (const name of await readdir(folder).catch(() => []))
      await rm(join(folder, name), { recursive: true, force: true });

  const oldest = dayjs().subtract(1, "day").format("YYYY-MM-DD-HH");
  for (const name of await readdir(logs).catch(() => [])) {
    const [, hour] = /^support-(\d{4}-\d{2}-\d{2}-\d{2})\.log$/.exec(name) ?? [];
    if (hour && hour < oldest) await rm(join(logs, name), { force: true });
  }
}
