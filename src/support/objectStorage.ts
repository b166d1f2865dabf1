import { readFile } from "node:fs/promises";

import { AwsClient } from "aws4fetch";

import { settings } from "#common/settings.ts";

/** Keeps a file at the service and gives its address. */
export interface ObjectStorageClient {
  put(path: string, file: string): Promise<string>;
}

const SOURCE = "PC_OVLIVESTUDIO";

/** With the rights of the host whose login the cookie is. */
export async function openObjectStorage(cookie: string): Promise<ObjectStorageClient> {
  const answer = await fetch(`${settings.contentAddress}/host/storage-keys?source=${SOURCE}`, {
    headers: { Cookie: cookie.replace(/^; /, "") },
  });
  if (!answer.ok) throw new Error(`the storage's keys: answered with ${answer.status}`);
  const keys = (await answer.json()) as Record<
    "accessKeyId" | "accessKeySecret" | "securityToken" | "bucket",
    string
  >;
  const client = new AwsClient({
    accessKeyId: keys.accessKeyId,
    secretAccessKey: keys.accessKeySecret,
    sessionToken: keys.securityToken,
    service: "s3",
    region: "auto",
  });
  return {
    async put(path, file) {
      const name = path.split("/").map(encodeURIComponent).join("/");
      const url = `${settings.storageAddress}/${keys.bucket}/${name}`;
      const stored = await client.fetch(url, { method: "PUT", body: await readFile(file) });
      if (!stored.ok) throw new Error(`the storage answered with ${stored.status}`);
      return url;
    },
  };
}
