import { createReadStream } from "node:fs";
import { rm, rmdir, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { Readable } from "node:stream";

import type { Context } from "hono";
import mime from "mime";

import { downloadFile } from "#platform/system/resumedDownload.ts";
import {
  DownloadCacheType,
  moduleFileName,
  olderVersion,
  olderVersions,
  plainFileName,
} from "#services/support/cachedFiles.ts";
import type { SupportLog } from "#support/supportLog.ts";

export interface CacheOptions {
  folder: string;
  log: SupportLog;
  /** An older version of a page module was served. */
  onFallback(url: string, type: DownloadCacheType): void;
  onError(url: string, type: DownloadCacheType, error: string): void;
}

/** Remote files that are fetched once and served from the disk; of a page module, the last two versions. */
export class DownloadCache {
  readonly #options: CacheOptions;
  readonly #underWay = new Map<string, Promise<void>>();

  constructor(options: CacheOptions) {
    this.#options = options;
  }

  /** `?url=…&type=…` */
  async answer(c: Context): Promise<Response> {
    const url = c.req.query("url") ?? "";
    const type =
      c.req.query("type") === DownloadCacheType.MICROMODULE
        ? DownloadCacheType.MICROMODULE
        : DownloadCacheType.DEFAULT;
    try {
      return await fileAnswer(await this.#find(url, type));
    } catch (error) {
      const reason = (error as Error).message;
      this.#options.onError(url, type, reason);
      return c.json({ result: "fail", message: `download error ${url}: ${reason}` });
    }
  }

  async #find(url: string, type: DownloadCacheType): Promise<string> {
    if (!/^https?:/i.test(url) || !URL.canParse(url)) throw new Error("no web address");
    const path = join(this.#options.folder, this.#nameOf(url, type));
    // an empty file is what a power cut can leave of one
    if ((await stat(path).catch(() => undefined))?.size) return path;
    const download = this.#underWay.get(path) ?? downloadFile({ address: url, path, tries: 1 });
    this.#underWay.set(path, download);
    try {
      await download;
      // the one before stands in for files that cannot be had
      await removeFolders((await olderVersions(path)).slice(1));
      return path;
    } catch (error) {
      const older = type === DownloadCacheType.MICROMODULE && (await olderVersion(path));
      await rmdir(dirname(path)).catch(() => {}); // only when nothing lies in it
      if (!older) throw error;
      this.#options.onFallback(url, type);
      return older;
    } finally {
      this.#underWay.delete(path);
    }
  }

  #nameOf(url: string, type: DownloadCacheType): string {
    if (type === DownloadCacheType.DEFAULT) return plainFileName(url);
    const name = moduleFileName(url);
    if (name === undefined) this.#options.log.info(`parseMicroUrl error: ${url}`);
    return name ?? plainFileName(url);
  }
}

const removeFolders = (folders: readonly string[]) =>
  Promise.allSettled(folders.map((folder) => rm(folder, { recursive: true, force: true })));

async function fileAnswer(path: string): Promise<Response> {
  const { size } = await stat(path);
  return new Response(Readable.toWeb(createReadStream(path)) as ReadableStream, {
    headers: {
      "Content-Type": mime.getType(path) ?? "application/octet-stream",
      "Content-Length": String(size),
    },
  });
}
