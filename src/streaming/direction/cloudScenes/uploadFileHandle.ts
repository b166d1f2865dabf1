/*
 * Uploads local files to storage in two phases: addUploadData sorts them by the size check and
 * queues the good ones, then startUpload sends them through a limited pool. Sources that share a
 * path share one upload, and its answer is spread over all their ids. One running flag ties the
 * phases together: it refuses new work during a run, and once stopUpload has cleared it, the run
 * ends without a result.
 */
import { groupBy } from "lodash-es";

import { promisePool } from "#renderer/base/promisePool.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { UploadTarget } from "#renderer/base/tables/material.ts";
import { FileCheckResult } from "#renderer/base/tables/sceneSync.ts";
import { checkFileSize } from "#streaming/direction/localFiles/fileCheck.ts";
import type { OssStore } from "#streaming/state/ossStore.ts";

const TAG = "[UploadFileHandle error]";

/** A source's local file. */
export interface FileToUpload {
  readonly id: string;
  readonly filePath: string;
  readonly info?: { readonly size: number };
}

export interface UploadedFile {
  readonly id: string;
  readonly ossFilePath: string;
  readonly url: string;
  readonly info: { readonly size: number };
}

/** Brings a scene's files to the service's storage: a few at a time, each file once. */
export class UploadFileHandle {
  waitList: readonly FileToUpload[] = [];
  /**
   * Also the sign of a stop: if it is already false when the pool has finished, stopUpload was
   * called meanwhile.
   */
  isRuning = false;
  readonly limit = 5;
  readonly ossStore: Pick<OssStore, "putLocalFileByStream">;
  cancel: (() => void) | undefined;
  /**
   * Replaced at the start of each run, because an aborted controller cannot be used again.
   */
  #stop = new AbortController();

  constructor(ossStore: UploadFileHandle["ossStore"]) {
    this.ossStore = ossStore;
  }

  /** Sorts the files: what may go, and what may not for its size or because it cannot be read. */
  addUploadData(
    list: readonly FileToUpload[],
    { maxSize }: { maxSize: number },
  ):
    | { uploadFiles: FileToUpload[]; overMaxFiles: FileToUpload[]; lostFiles: FileToUpload[] }
    | undefined {
    if (this.isRuning) {
      rendererLogger.info(TAG, "isRuning");
      return undefined;
    }
    // Files with an empty path are dropped here and appear in none of the three groups, so the
    // caller has to account for them itself.
    const checked = list
      .filter(({ filePath }) => filePath)
      .map((file) => {
        const { result, fileSize } = checkFileSize(file.filePath, { maxSize });
        // The size just measured replaces the one that came with the file; if it could not be
        // measured, the file passes on unchanged.
        return {
          result,
          file: fileSize === undefined ? file : { ...file, info: { size: fileSize } },
        };
      });
    const of = (wanted: (result: FileCheckResult) => boolean) =>
      checked.filter(({ result }) => wanted(result)).map(({ file }) => file);
    const uploadFiles = of((result) => result === FileCheckResult.SUCCESS);
    const overMaxFiles = of((result) => result === FileCheckResult.OVER_SIZE_MAX);
    const lostFiles = of(
      (result) => result !== FileCheckResult.SUCCESS && result !== FileCheckResult.OVER_SIZE_MAX,
    );
    this.waitList = [...this.waitList, ...uploadFiles];
    return { uploadFiles, overMaxFiles, lostFiles };
  }

  async startUpload(options: {
    filesList?: readonly FileToUpload[];
    fileItemEnd?(kind: "success" | "fail", file: { id: string }): void;
    fileEnd?(files: readonly UploadedFile[]): void;
  }): Promise<readonly UploadedFile[] | undefined> {
    const { filesList: list = this.waitList, fileItemEnd, fileEnd } = options;
    // The first objection that applies is logged, and false means there is none. One entry without
    // id or path turns down the whole list.
    const complaint =
      (this.isRuning && "isRuning") ||
      (list.length === 0 && "fileList is empty") ||
      (list.some(({ id, filePath }) => !id || !filePath) &&
        `params is error. filePath and id is must. ${JSON.stringify(list)}`);
    if (complaint) {
      rendererLogger.info(TAG, complaint);
      return undefined;
    }
    this.isRuning = true;
    this.#stop = new AbortController();
    const { signal } = this.#stop;
    // If a and b both point to x.mp4, there is one upload and two entries in the result.
    const byPath = Object.values(groupBy(list, ({ filePath }) => filePath));
    const stored = new Map<string, { url: string; ossFilePath: string }>();
    const upload = async (sharers: readonly FileToUpload[]) => {
      const localFilePath = sharers[0]!.filePath;
      // Takes the last suffix only, dot included: "clip.final.mp4" gives ".mp4", and a name
      // without a dot gives nothing.
      const extension = /\.[^./]+$/.exec(localFilePath)?.[0] ?? "";
      // The random name keeps files of the same name from overwriting each other in storage.
      const ossFilePath = `OVLiveStudio/defaultOss/${crypto.randomUUID()}${extension}`;
      const answer = await this.ossStore.putLocalFileByStream({
        localFilePath,
        ossFilePath,
        target: UploadTarget.PC_OVLIVESTUDIO,
        signal,
      });
      for (const { id } of sharers) {
        if (answer) stored.set(id, { url: answer.url, ossFilePath });
        // An upload that ends after a stop no longer reports to the caller.
        if (this.isRuning) fileItemEnd?.(answer ? "success" : "fail", { id });
      }
    };
    // The pool gets functions rather than promises, since a promise would mean that its upload had
    // already begun, past the limit.
    const pool = promisePool({
      promises: byPath.map((sharers) => () => upload(sharers)),
      limit: this.limit,
    });
    this.cancel = pool.cancel;
    try {
      await pool.promise;
    } catch (error) {
      rendererLogger.info("[UploadFileHandle  error]", error);
      this.isRuning = false;
      return undefined;
    }
    if (!this.isRuning) return undefined;
    this.isRuning = false;
    // Keeps the order and length of the input. A file that failed stays in the list with an empty
    // url, which is how the caller recognises it.
    const result = list.map(({ id, info = { size: 0 } }) => ({
      id,
      info,
      ...(stored.get(id) ?? { url: "", ossFilePath: "" }),
    }));
    fileEnd?.(result);
    return result;
  }

  stopUpload(): void {
    if (!this.isRuning) {
      rendererLogger.info(TAG, "is not runing");
      return;
    }
    // The flag falls before the pool is cancelled and the requests are aborted, so that whatever
    // ends because of this already sees a stopped run.
    this.isRuning = false;
    this.cancel?.();
    this.#stop.abort();
  }
}
