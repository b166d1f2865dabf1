import { readdir, readFile, rm, stat } from "node:fs/promises";
import { basename, join } from "node:path";
import { promisify } from "node:util";

import { type AsyncZippable, zip } from "fflate";

import { isPreEnvironment } from "#common/config/environment.ts";
import { settings } from "#common/config/settings.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import type { LocalStore } from "#common/stores/stores.ts";
import type { Logger } from "#common/text/logger.ts";
import { textOf } from "#common/text/textForm.ts";

/** Hands the program's log files to the service, packed into one archive. */
export interface LogCollectorOptions {
  folders: { logs: string; crashLogs: string; userData: string };
  localStore: LocalStore;
  log: Logger;
}

const APP_ID = "125";
const EXTENSION = /\.(log|dmp|txt|json|ini|bak)$/;
/** Of the store files these two tell what a problem may come from. */
const STORE_FILES = ["config.json", "feature-switch.json"];
const DEFAULT_LIMIT = 102_400;

export class LogCollector {
  readonly #options: LogCollectorOptions;
  #isExiting = false;

  constructor(options: LogCollectorOptions) {
    this.#options = options;
  }

  /** From now on nothing is gathered: the program is about to end. */
  stop(): void {
    this.#isExiting = true;
  }

  /** Completes with the archive's address at the service; nothing when there is none. */
  async upload(): Promise<string | undefined> {
    const { log } = this.#options;
    log.info("[log collector]startLogCollector start");
    try {
      const files = await this.#gather();
      if (this.#isExiting || Object.keys(files).length === 0) {
        log.info("[log collector]no log files to be uploaded");
        return undefined;
      }
      const archive = await promisify<AsyncZippable, Uint8Array>(zip)(files);
      const address = await this.#askForAddress(this.#archiveName());
      const response = await fetch(address, {
        method: "PUT",
        body: archive as Uint8Array<ArrayBuffer>,
      });
      if (!response.ok) throw new Error(`the upload was answered with ${response.status}`);
      log.info("[log collector]uploadFile succ");
      await this.#forgetCrashes(files);
      return address.replace(/\?.*/, "");
    } catch (error) {
      log.info("[log collector] log upload failed", error);
      return undefined;
    }
  }

  async #gather(): Promise<AsyncZippable> {
    const { folders, localStore } = this.#options;
    const limit = Number(localStore.get(StoreKey.LOG_LIMIT_SIZE) ?? DEFAULT_LIMIT) * 1024;
    const paths = [
      ...(await filesOf(folders.logs)),
      ...(await filesOf(folders.crashLogs)),
      ...STORE_FILES.map((name) => join(folders.userData, name)),
    ];
    const files: AsyncZippable = {};
    for (const path of paths) {
      const found = await stat(path).catch(() => undefined); // a log that was just renamed
      if (found?.isFile() && found.size <= limit) files[basename(path)] = await readFile(path);
    }
    return files;
  }

  /** What crashed is told once. */
  async #forgetCrashes(told: AsyncZippable): Promise<void> {
    for (const path of await filesOf(this.#options.folders.crashLogs))
      if (basename(path) in told) await rm(path, { force: true });
  }

  #archiveName(): string {
    const text = (key: StoreKey) => textOf(this.#options.localStore.get(key));
    const time = new Date().toISOString().slice(0, 19).replaceAll(/\D/g, "_");
    const stream = text(StoreKey.HOT_STREAM_IS_MAIN_STR);
    const owner = text(StoreKey.CURRENT_LIVE_ID) || text(StoreKey.LOGIN_ID);
    return `${stream && `${stream}_`}${owner}_${time}_${text(StoreKey.APP_VERSION)}.zip`;
  }

  async #askForAddress(fileName: string): Promise<string> {
    const { localStore } = this.#options;
    const version = textOf(localStore.get(StoreKey.APP_VERSION));
    const userId = textOf(localStore.get(StoreKey.LOGIN_ID)) || version;
    const host = isPreEnvironment(localStore) ? settings.logPreAddress : settings.logAddress;
    const response = await fetch(`${host}/api/open/log/getOSSUploadUrl`, {
      method: "POST",
      headers: { "Content-Type": "application/json; charset=utf-8", "Cache-Control": "no-cache" },
      body: JSON.stringify({ args: [{ userId, appId: APP_ID, version, fileName }] }),
    });
    const answer = (await response.json()) as { success?: boolean; data?: string; error?: string };
    if (!answer.success || !answer.data) throw new Error(answer.error ?? "no upload address");
    return answer.data;
  }
}

/** What crashed lies in folders of its own. */
async function filesOf(folder: string): Promise<string[]> {
  const names = await readdir(folder, { recursive: true }).catch(() => []); // it may never have been made
  return names
    .filter((name) => EXTENSION.test(name) && !name.includes("released"))
    .map((name) => join(folder, name));
}

/** Removes a folder of logs when one of its files has lain there that long; its subfolders alike. */
export async function removeExpiredDirs(folder: string, hours = 168): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const oldest = Date.now() - hours * 3_600_000;
  let isExpired = false;
  for (const entry of entries) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) await removeExpiredDirs(path, hours);
    else isExpired ||= (await stat(path)).ctimeMs <= oldest;
  }
  if (isExpired) await rm(folder, { recursive: true });
}
