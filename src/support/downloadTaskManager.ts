import { join } from "node:path";

import { DownloadFileState, downloadedName } from "#common/downloadTask.ts";
import { downloadFile } from "#platform/system/resumedDownload.ts";
import type { FileOrder, FileReport } from "#services/support/protocol.ts";
import { createThrottleBatch } from "#services/support/throttleBatch.ts";
import type { SupportLog } from "#support/supportLog.ts";

const REPORT_EVERY = 200;

/** Fetches the files of download tasks and reports what becomes of each: one last state for each start. */
export class DownLoadTaskManager {
  readonly #log: SupportLog;
  readonly #report: (report: FileReport) => void;
  /** By task and file. */
  readonly #running = new Map<string, AbortController>();
  /** By path: two files of a task may be the same picture. */
  readonly #underWay = new Map<string, Promise<void>>();

  constructor(report: (reports: readonly FileReport[]) => void, log: SupportLog) {
    this.#report = createThrottleBatch(report, REPORT_EVERY);
    this.#log = log;
  }

  startNewDownLoadFile(taskId: string, files: readonly FileOrder[]): void {
    for (const file of files) {
      if (!this.#running.has(keyOf(taskId, file.id))) void this.#download(taskId, file);
      this.#report({ taskId, id: file.id, state: DownloadFileState.RUNNING });
    }
  }

  stopDownLoadFile(taskId: string, files: readonly { id: string }[]): void {
    for (const { id } of files) {
      const key = keyOf(taskId, id);
      this.#running.get(key)?.abort();
      this.#running.delete(key); // who wants it again need not wait for the end of this one
    }
  }

  /** Whoever asks learns which of his files are still under way. */
  heartbeatHandle(taskId: string, ids: readonly string[]): void {
    for (const id of ids) {
      const { RUNNING, NONE } = DownloadFileState;
      this.#report({ taskId, id, state: this.#running.has(keyOf(taskId, id)) ? RUNNING : NONE });
    }
  }

  async #download(taskId: string, { id, url, targetPath }: FileOrder): Promise<void> {
    const key = keyOf(taskId, id);
    const end = new AbortController();
    this.#running.set(key, end);
    const file = url.replace(/[?#].*/s, "");
    this.#log.info(`start download file ${targetPath}   ${file}`);
    let state: DownloadFileState = DownloadFileState.FINISHED;
    try {
      const name = downloadedName(url);
      if (name === undefined) throw new Error("the address names no file");
      await this.#bring(url, join(targetPath, name), end.signal);
      this.#log.info(`[download file end] ${targetPath} ${name}`);
    } catch (error) {
      state = end.signal.aborted ? DownloadFileState.STOP : DownloadFileState.ERROR;
      this.#log.info(`[download file fail] ${targetPath} ${file} ${state}`, error);
    }
    if (this.#running.get(key) === end) this.#running.delete(key);
    this.#report({ taskId, id, state });
  }

  async #bring(address: string, path: string, signal: AbortSignal): Promise<void> {
    for (let other = this.#underWay.get(path); other; other = this.#underWay.get(path)) {
      const isThere = await other.then(
        () => true,
        () => false, // it was stopped, or failed after all its tries
      );
      if (isThere) return;
      signal.throwIfAborted();
    }
    const download = downloadFile({ address, path, signal }).finally(() =>
      this.#underWay.delete(path),
    );
    this.#underWay.set(path, download);
    await download;
  }
}

const keyOf = (taskId: string, id: string) => JSON.stringify([taskId, id]);
