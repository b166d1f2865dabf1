import { spawn } from "node:child_process";
import { cpus } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";

import { throttle } from "lodash-es";

import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore, SettingKey } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { versionGreater } from "#common/version.ts";
import { type FetchedUpdate, fetchUpdate } from "#services/update/fetchUpdate.ts";
import { installPackage } from "#services/update/installPackage.ts";
import { loadLatestVersion } from "#services/update/updateFeed.ts";

/**
 * Keeps the program current: brings a newer version while it runs, and installs it when the host says so or
 * when the program ends. The updater window follows the download in the default store.
 */
export interface ClientUpdaterOptions {
  folders: { updates: string; versions: string; nativeLogs: string };
  localStore: LocalStore;
  log: Logger;
  /** Runs beside the program and outlives it. */
  silentDownloader: { script: string; name: string };
}

const PROGRESS_EVERY = 500;
/** The program's end waits for the answer. */
const ASKED_WITHIN = 1500;
/** Between two tries for a host who waits for it; each time twice as long. */
const AGAIN = { after: 5000, most: 8 };
const tag = "[ClientUpdater]";

export class ClientUpdater {
  readonly #options: ClientUpdaterOptions;
  readonly #end = new AbortController();
  #fetched: FetchedUpdate | undefined;
  #installation: Promise<boolean> | undefined;
  #silentUpdate: Promise<void> | undefined;

  constructor(options: ClientUpdaterOptions) {
    this.#options = options;
    // of a run that was killed
    options.localStore.deleteList([
      StoreKey.LOCAL_INSTALLER_VERSION_INFO,
      StoreKey.LOCAL_UPDATE_PROGRESS_INFO,
    ]);
  }

  async checkForUpdates(): Promise<void> {
    const { folders, localStore, log } = this.#options;
    log.info(`${tag}Checking for update...`);
    const started = Date.now();
    const tell = throttle((transferred: number, total: number) => {
      const percent = total > 0 ? (100 * transferred) / total : 0;
      const bytesPerSecond = Math.round((1000 * transferred) / (Date.now() - started + 1));
      const progress = { bytesPerSecond, percent, transferred, total };
      log.info(
        `${tag}Download speed: ${bytesPerSecond} - Downloaded ${percent}% (${transferred}/${total})`,
      );
      localStore.set(StoreKey.LOCAL_UPDATE_PROGRESS_INFO, progress);
    }, PROGRESS_EVERY);
    try {
      this.#fetched = await fetchUpdate({
        asker: this.#asker,
        folder: folders.updates,
        signal: this.#end.signal,
        onFound: ({ version }) => log.info(`${tag}Update available.`, version),
        onProgress: tell,
      });
      tell.flush();
      if (!this.#fetched) {
        log.info(`${tag}Update not available.`);
        return;
      }
      const { version, files } = this.#fetched.latest;
      log.info(`${tag}Update downloaded. Version:`, version);
      localStore.set(StoreKey.LOCAL_INSTALLER_VERSION_INFO, {
        version,
        ...(files && { files }),
      });
    } catch (error) {
      tell.cancel();
      if (!this.#end.signal.aborted) log.error(`${tag}Error in auto-updater. `, error);
    }
  }

  /** For a host who may not go on without it: a line that fails for a while does not keep him waiting for ever. */
  async bringUpdate(): Promise<void> {
    const { signal } = this.#end;
    for (let tries = 0; tries < AGAIN.most && !signal.aborted; tries++) {
      await this.checkForUpdates();
      if (this.#fetched) return;
      await sleep(AGAIN.after * 2 ** tries, undefined, { signal, ref: false }).catch(() => {});
    }
  }

  /** Whether the downloaded version runs from the next start on. Two at a time would spoil each other's files. */
  install(): Promise<boolean> {
    this.#installation ??= this.#install().finally(() => {
      this.#installation = undefined;
    });
    return this.#installation;
  }

  async #install(): Promise<boolean> {
    const { folders, log } = this.#options;
    if (!this.#fetched) {
      log.error(`${tag}There is no downloaded update.`);
      return false;
    }
    const { archive, latest } = this.#fetched;
    try {
      await installPackage(archive, latest.version, folders.versions);
      log.info(`${tag}installed`, latest.version);
      return true;
    } catch (error) {
      log.error(`${tag}Error in auto-updater. `, error);
      return false;
    }
  }

  /**
   * When the program ends: a process of its own brings what is newer and installs it for the next start.
   * Completes when that has ended; nobody needs to wait.
   */
  execSilentUpdate(): Promise<void> {
    this.#silentUpdate ??= this.#runSilentDownloader().catch((error: unknown) =>
      this.#options.log.error("execSilentUpdate fail", error),
    );
    return this.#silentUpdate;
  }

  /** The program ends, whichever way: with the silent update, where the service wishes it. */
  async finish(): Promise<void> {
    const { localStore } = this.#options;
    this.#end.abort();
    localStore.delete(StoreKey.LOCAL_INSTALLER_VERSION_INFO);
    if (localStore.isOn(StoreKey.ENABLE_SILENT_UPDATE)) await this.execSilentUpdate();
  }

  async #runSilentDownloader(): Promise<void> {
    const { folders, localStore, log, silentDownloader } = this.#options;
    this.#end.abort(); // two would write into one file
    const { version } = await loadLatestVersion(this.#asker, ASKED_WITHIN);
    if (!versionGreater(version, this.#asker.version)) return;
    const text = (key: SettingKey, otherwise = "") => textOf(localStore.get(key)) || otherwise;
    const parameters = {
      mode: "0",
      overlaymode: "1",
      show: isPreEnvironment(localStore) ? "1" : "0",
      qvcontrol: "1",
      currentversion: this.#asker.version,
      uid: text(StoreKey.MAIN_USER_ID),
      anchorLevel: text(StoreKey.ANCHOR_LEVEL),
      increment: localStore.isOn(StoreKey.ENABLE_INCREMENT_UPDATE) ? "1" : "0",
      cpuname: cpus()[0]?.model.toLowerCase() ?? "",
      gpuname: text(StoreKey.CURRENT_GPU),
      cpupower: text(StoreKey.CPU_POWER, "-1"),
      gpupower: text(StoreKey.GPU_POWER, "-1"),
    };
    log.info("execSilentUpdate params", parameters, silentDownloader.script);
    const words = Object.entries(parameters).flatMap(([name, value]) => [`-${name}`, value]);
    const child = spawn(process.execPath, [silentDownloader.script, ...words], {
      argv0: silentDownloader.name, // a start that finds it still at work ends it
      env: {
        ...process.env,
        UPDATES_FOLDER: folders.updates,
        VERSIONS_FOLDER: folders.versions,
        LOGS_FOLDER: folders.nativeLogs,
      },
      detached: true,
      stdio: "ignore",
    });
    child.unref();
    await new Promise<void>((resolve, reject) => {
      child.once("spawn", () => log.info("execSilentUpdate exec succ"));
      child.once("error", reject);
      child.once("exit", () => resolve());
    });
  }

  get #asker() {
    const { localStore } = this.#options;
    return {
      uid: textOf(localStore.get(StoreKey.LOGIN_ID)),
      version: textOf(localStore.get(StoreKey.APP_VERSION)),
    };
  }
}
