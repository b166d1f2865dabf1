import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join, normalize, relative } from "node:path";
import { promisify } from "node:util";

import { unzip, type Unzipped } from "fflate";

import type { Logger } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";
import { assetFolder, assetPath } from "#common/runtimeAssets.ts";
import { StoreKey } from "#common/storeKey.ts";
import { downloadFile } from "#platform/system/resumedDownload.ts";

/**
 * Brings remote files into the download folder, one at a time, and tells in the "downloader" store
 * where each address lies: a path, or the paths of everything that an archive held. What is on the disk
 * already is not fetched again, but completed: an archive that was never unpacked, an address that was
 * never recorded.
 */
export class ResourceDownloader {
  readonly #folder: string;
  readonly #store: Stores["downloaderStore"];
  readonly #log: Logger;
  #last: Promise<void> = Promise.resolve();

  constructor(folder: string, downloaderStore: Stores["downloaderStore"], log: Logger) {
    this.#folder = folder;
    this.#store = downloaderStore;
    this.#log = log;
  }

  /** Completes when all of them have been fetched or have failed; nobody has to wait for it. */
  downloadFiles(addresses: readonly string[]): Promise<void> {
    for (const address of addresses) {
      this.#last = this.#last
        .then(() => this.#download(address))
        .catch((error: unknown) => this.#log.error("[downloader] failed", address, error));
    }
    return this.#last;
  }

  async #download(address: string): Promise<void> {
    const path = assetPath(this.#folder, address);
    if (!path) return;
    const folder = assetFolder(path);
    const known = this.#store.get(StoreKey.DOWNLOADER_FILE_MAP);
    if (existsSync(path) && (!folder || existsSync(folder)) && known?.[address]) {
      this.#log.info("[downloader] already downloaded ", address);
      return;
    }
    if (!existsSync(path)) {
      this.#log.info("[downloader]start", path);
      await downloadFile({ address, path, tries: 2 }); // the others wait
      this.#log.info("[downloader] ended", path);
    }
    const result = folder ? await this.#unpack(path, folder) : path;
    const now = this.#store.get(StoreKey.DOWNLOADER_FILE_MAP);
    this.#store.set(StoreKey.DOWNLOADER_FILE_MAP, { ...now, [address]: result });
  }

  /** Whoever finds the folder finds it whole. Gives the paths of its files. */
  async #unpack(archive: string, folder: string): Promise<string[]> {
    if (!existsSync(folder)) {
      const part = `${folder}.part`;
      await rm(part, { recursive: true, force: true });
      try {
        await unpackInto(part, archive);
        await rename(part, folder);
      } catch (error) {
        await rm(part, { recursive: true, force: true });
        await rm(archive, { force: true }); // a damaged one would never be fetched again
        throw error;
      }
    }
    const entries = await readdir(folder, { recursive: true, withFileTypes: true });
    return entries
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name));
  }
}

/** Nothing of an archive comes to lie outside the folder. */
export async function unpackInto(folder: string, archive: string): Promise<void> {
  const content = await promisify<Uint8Array, Unzipped>(unzip)(await readFile(archive));
  await mkdir(folder, { recursive: true });
  for (const [name, bytes] of Object.entries(content)) {
    const path = normalize(join(folder, name));
    const isInside = !relative(folder, path).startsWith("..");
    if (name.endsWith("/") || name.startsWith("__MACOSX/") || !isInside) continue;
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, bytes);
  }
}
