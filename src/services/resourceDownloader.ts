import { createWriteStream, existsSync } from "node:fs";
import { mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { dirname, join, normalize, relative } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { promisify } from "node:util";

import { unzip, type Unzipped } from "fflate";

import type { Logger } from "#common/logger.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";

/**
 * Brings remote files into the download folder, one at a time, and tells in the "downloader" store
 * where each address lies: a path, or the paths of everything that an archive held.
 */
export class ResourceDownloader {
  readonly #folder: string;
  readonly #store: LocalStore;
  readonly #log: Logger;
  #last: Promise<void> = Promise.resolve();

  constructor(folder: string, downloaderStore: LocalStore, log: Logger) {
    this.#folder = folder;
    this.#store = downloaderStore;
    this.#log = log;
  }

  downloadFiles(addresses: readonly string[]): void {
    for (const address of addresses) {
      this.#last = this.#last
        .then(() => this.#download(address))
        .catch((error: unknown) => this.#log.error("[downloader] failed", address, error));
    }
  }

  async #download(address: string): Promise<void> {
    // as long as its path cannot climb out of the folder: an address never holds ".."
    const path = join(this.#folder, new URL(address).pathname);
    if (existsSync(path)) {
      this.#log.info("[downloader] already downloaded ", address);
      return;
    }
    this.#log.info("[downloader]start", path);
    const response = await fetch(address);
    if (!response.ok || !response.body) throw new Error(`answered with ${response.status}`);
    await mkdir(dirname(path), { recursive: true });
    const part = `${path}.part`;
    await pipeline(Readable.fromWeb(response.body), createWriteStream(part));
    await rename(part, path);
    this.#log.info("[downloader] ended", path);
    const result = /\.(zip|mai)$/.test(path) ? await unpack(path) : path;
    const known = this.#store.get<Record<string, unknown>>(StoreKey.DOWNLOADER_FILE_MAP);
    this.#store.set(StoreKey.DOWNLOADER_FILE_MAP, { ...known, [address]: result });
  }
}

/** Into the folder of the archive's name beside it. */
async function unpack(archive: string): Promise<string[]> {
  const folder = archive.replace(/\.\w+$/, "");
  const content = await promisify<Uint8Array, Unzipped>(unzip)(await readFile(archive));
  const paths: string[] = [];
  for (const [name, bytes] of Object.entries(content)) {
    const path = normalize(join(folder, name));
    const isInside = !relative(folder, path).startsWith("..");
    if (name.endsWith("/") || name.startsWith("__MACOSX/") || !isInside) continue;
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, bytes);
    paths.push(path);
  }
  return paths;
}
