import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { UploadErrorCode, UploadTarget } from "#renderer/base/tables/material.ts";
import { Bucket, type StoredFile } from "#streaming/state/bucket.ts";

/** The program's files at the service's object storage; everybody may read them there. */
export class OssStore {
  readonly #lyrics = new Bucket(UploadTarget.PC_LRC, "lrc-anti-piracy");
  readonly #others = new Bucket(UploadTarget.PC_OVLIVESTUDIO, "ovlivestudio-public");

  /** Nothing when the file could not be uploaded; the reason is in the log. */
  async putLocalFile(upload: {
    localFilePath: string;
    ossFilePath: string;
    target?: UploadTarget;
    /** Ends an upload that is under way. */
    signal?: AbortSignal;
  }): Promise<StoredFile | undefined> {
    const { localFilePath, ossFilePath, target, signal } = upload;
    const bucket = target === UploadTarget.PC_LRC ? this.#lyrics : this.#others;
    try {
      const stored = await bucket.put(localFilePath, ossFilePath, signal);
      rendererLogger.info("[OssClient]upload succ", stored);
      return stored;
    } catch (error) {
      rendererLogger.error("[putLocalFile] error", UploadErrorCode.UNKNOWN, upload, error);
      return undefined;
    }
  }

  /** Files of any size: they are read while they are sent. */
  putLocalFileByStream = (upload: Parameters<OssStore["putLocalFile"]>[0]) =>
    this.putLocalFile(upload);
}
