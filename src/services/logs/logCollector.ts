import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";

import dayjs from "dayjs";

import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { getAllLogFiles, KEPT_NAMES, type LogFolders } from "#services/logs/logFiles.ts";
import { uploadLogs } from "#services/logs/logUpload.ts";
import type { GatheredFile, LogUpload } from "#services/support/protocol.ts";

/** Hands the program's log files to the service, with a picture of the workbench, packed into one archive. */
export interface LogCollectorOptions {
  folders: LogFolders;
  localStore: LocalStore;
  log: Logger;
  workbench(): DesktopWindow | undefined;
  /** The support process, when one runs and can do it in this one's place. */
  support: { isRunning(): boolean; uploadLogs(upload: LogUpload): void };
  sendEvent(name: string, fields: Readonly<Record<string, unknown>>): void;
}

const DEFAULT_LIMIT = 102_400;

export class LogCollector {
  readonly #options: LogCollectorOptions;
  #last: Promise<string | undefined> = Promise.resolve(undefined);
  #isExiting = false;

  constructor(options: LogCollectorOptions) {
    this.#options = options;
  }

  /** From now on nothing is gathered in this process: the program is about to end. */
  stop(): void {
    this.#isExiting = true;
  }

  /** Where the service wishes it the support process does the work. */
  async start(): Promise<void> {
    const { localStore, log, support } = this.#options;
    log.info("[log collector]startLogCollector start");
    if (!support.isRunning() || !localStore.isOn(StoreKey.ENABLE_SUPPORT_UPLOAD_LOG)) {
      log.info("[log collector]use main process");
      await this.upload();
      return;
    }
    log.info("[log collector]use support process");
    const text = (key: SettingKey) => textOf(localStore.get(key));
    support.uploadLogs({
      LOGIN_ID: text(StoreKey.LOGIN_ID),
      CURRENT_LIVE_ID: text(StoreKey.CURRENT_LIVE_ID),
      HOT_STREAM_IS_MAIN_STR: text(StoreKey.HOT_STREAM_IS_MAIN_STR),
      uploadFileList: await this.#captureStreamingWindow(),
    });
  }

  /**
   * Completes with the archive's address at the service; nothing when there is none. One after the other:
   * two of the same second would have the same name there.
   */
  upload(): Promise<string | undefined> {
    this.#last = this.#last.then(() => this.#collect());
    return this.#last;
  }

  async #collect(): Promise<string | undefined> {
    const { folders, localStore, log, sendEvent } = this.#options;
    if (this.#isExiting) return undefined;
    const begun = { time: Date.now(), memory: process.memoryUsage.rss() };
    const text = (key: SettingKey) => textOf(localStore.get(key));
    try {
      const files = await getAllLogFiles({
        folders,
        limit: localStore.get(StoreKey.LOG_LIMIT_SIZE) ?? DEFAULT_LIMIT,
        keptNames: [...KEPT_NAMES, "feature-switch.json"],
        moreFolders: ["AppData/Roaming/ovlive/js_stack"],
        log,
      });
      files.push(...(await this.#captureStreamingWindow()));
      if (this.#isExiting || files.length === 0) {
        log.info("[log collector]no log files to be uploaded");
        return undefined;
      }
      const owner = {
        loginId: text(StoreKey.LOGIN_ID),
        liveId: text(StoreKey.CURRENT_LIVE_ID),
        stream: text(StoreKey.HOT_STREAM_IS_MAIN_STR),
        version: text(StoreKey.APP_VERSION),
        isPre: isPreEnvironment(localStore),
      };
      const address = await uploadLogs({ files, owner, folders, log });
      const megabytes = (process.memoryUsage.rss() - begun.memory) / 1024 / 1024;
      sendEvent("upload_log_file_to_rostrel", {
        et: "OTHER",
        c1: Date.now() - begun.time,
        c2: megabytes.toFixed(2),
      });
      return address;
    } catch (error) {
      log.info("[log collector] log upload failed", error);
      return undefined;
    }
  }

  /** As the host sees it now; nothing while he does not. */
  async #captureStreamingWindow(): Promise<GatheredFile[]> {
    const { folders, log, workbench } = this.#options;
    const window = workbench();
    if (!window?.isVisible) return [];
    try {
      const picture = await window.capture();
      const rootPath = join(folders.logs, "screenshots");
      const file = join(rootPath, `screenshot${dayjs().format("YYYY_MM_DD_HH_mm_ss")}.png`);
      await mkdir(rootPath, { recursive: true });
      await writeFile(file, picture);
      return [{ rootPath, file }];
    } catch (error) {
      log.info("[log collector]getScreenshotOfStreamingWindow failed: ", error);
      return [];
    }
  }
}
