import { join } from "node:path";

import { getAllLogFiles, KEPT_NAMES } from "#services/logs/logFiles.ts";
import { uploadLogs } from "#services/logs/logUpload.ts";
import type { LogUpload } from "#services/support/protocol.ts";
import type { SupportLog } from "#support/supportLog.ts";
import type { SupportStore } from "#support/supportStore.ts";

/** Collects the program's logs in the main process's place, one collection at a time. */
export class SupportLogCollector {
  readonly #store: SupportStore;
  readonly #log: SupportLog;
  #running: Promise<void> | undefined;
  #liveId = "";
  #stream = "";

  constructor(store: SupportStore, log: SupportLog) {
    this.#store = store;
    this.#log = log;
  }

  start(upload: LogUpload): void {
    if (this.#running) {
      this.#log.info("[log collector] log upload is runing");
      return;
    }
    // what the main process does not know stays as it was
    this.#store.loginId = upload.LOGIN_ID || this.#store.loginId;
    this.#liveId = upload.CURRENT_LIVE_ID || this.#liveId;
    this.#stream = upload.HOT_STREAM_IS_MAIN_STR || this.#stream;
    this.#log.info("[log collector start]", this.#store.loginId, this.#liveId, this.#stream);
    this.#running = this.#collect(upload)
      .then((address) => this.#log.info("[log collector]upload success", address))
      .catch((error: unknown) => this.#log.info("[log collector]upload failed", error))
      .finally(() => {
        this.#running = undefined;
      });
  }

  /** Completes with the upload that is under way. */
  async finish(): Promise<void> {
    await this.#running;
  }

  async #collect({ uploadFileList }: LogUpload): Promise<string> {
    const { dataFolder, home, logLimit, loginId, version, isPre } = this.#store;
    const log = this.#log;
    const folders = {
      data: home,
      userData: dataFolder,
      logs: join(dataFolder, "logs"),
      crashLogs: join(dataFolder, "crashLogs"),
    };
    const files = await getAllLogFiles({ folders, limit: logLimit, keptNames: KEPT_NAMES, log });
    const owner = { loginId, liveId: this.#liveId, stream: this.#stream, version, isPre };
    return uploadLogs({ files: [...files, ...uploadFileList], owner, folders, log });
  }
}
