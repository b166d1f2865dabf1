import { AwsClient } from "aws4fetch";

import { settings } from "#common/settings.ts";
import { keyApi } from "#gateway/client/api/keyApi.ts";
import { fileAddress } from "#platform/desktop/page/fileAddress.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { UploadTarget } from "#renderer/base/tables/material.ts";

/** Where an uploaded file can be had. */
export interface StoredFile {
  name: string;
  url: string;
}

const KEYS_FOR = 600_000;

/** One of the service's buckets, opened with keys that are renewed every ten minutes. */
export class Bucket {
  readonly #source: UploadTarget;
  readonly #address: string;
  #client: AwsClient | undefined;
  #renewAt = 0;

  constructor(source: UploadTarget, name: string) {
    this.#source = source;
    this.#address = `${settings.storageAddress}/${name}`;
  }

  /** A local file of any size: it is read while it is sent. */
  async put(localPath: string, path: string, signal?: AbortSignal): Promise<StoredFile> {
    const client = await this.#open();
    const stop = signal ? { signal } : {};
    const file = await fetch(fileAddress(localPath), stop);
    if (!file.ok) throw new Error(`${localPath} cannot be read`);
    const name = path.replace(/^\/+/, "");
    const url = `${this.#address}/${name.split("/").map(encodeURIComponent).join("/")}`;
    const answer = await client.fetch(url, { method: "PUT", body: await file.blob(), ...stop });
    if (!answer.ok) throw new Error(`the storage answered with ${answer.status}`);
    return { name, url };
  }

  /** Old keys serve until the storage refuses them, should there be no new ones. */
  async #open(): Promise<AwsClient> {
    if (this.#client && Date.now() < this.#renewAt) return this.#client;
    try {
      const keys = await keyApi.fetchStorageKeys({ source: this.#source });
      this.#client = new AwsClient({
        accessKeyId: keys.accessKeyId,
        secretAccessKey: keys.accessKeySecret,
        sessionToken: keys.securityToken,
        service: "s3",
        region: "auto",
      });
      this.#renewAt = Date.now() + KEYS_FOR;
    } catch (error) {
      rendererLogger.info("[OssClient] getOssCredentials fail", this.#source, error);
      if (!this.#client) throw error;
    }
    return this.#client;
  }
}
