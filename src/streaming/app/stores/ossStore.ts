import { UploadTarget } from "#renderer/base/tables/material.ts";

/** Where an uploaded file can be had. */
export interface StoredFile {
  name: string;
  url: string;
}

interface Upload {
  localFilePath: string;
  ossFilePath: string;
  target: UploadTarget;
}

/** The program's files at the service's object storage. */
export class OssStore {
  /** Nothing when the file could not be uploaded; the reason is in the log. */
  async putLocalFile(_upload: Upload): Promise<StoredFile | undefined> {
    return undefined;
  }

  /** The same for large files. */
  async putLocalFileByStream(_upload: Upload): Promise<StoredFile | undefined> {
    return undefined;
  }
}
