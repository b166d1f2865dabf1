import { createHash } from "node:crypto";
import { createReadStream, existsSync } from "node:fs";
import { readdir, rmdir, stat } from "node:fs/promises";
import { basename, dirname, extname, join } from "node:path";
import { Readable } from "node:stream";

import type { Context } from "hono";
import mime from "mime";

import { settings } from "#common/settings.ts";
import { versionGreater } from "#common/version.ts";
import { downloadFile } from "#platform/system/resumedDownload.ts";
import type { SupportLog } from "#support/supportLog.ts";

/** How a cached file is named, and what serves in its place when it cannot be had. */
export const DownloadCacheType = { DEFAULT: "default", MICROMODULE: "micro-module" } as const;
export type DownloadCacheType = (typeof DownloadCacheType)[keyof typeof DownloadCacheType];

export interface CacheOptions {
  folder: string;
  log: SupportLog;
  /** An older version of a page module was served. */
  onFallback(url: string, type: DownloadCacheType): void;
  onError(url: string, type: DownloadCacheType, error: string): void;
}

/** Remote files that are fetched once and served from the disk ever after. */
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
    if (existsSync(path)) return path;
    const download = this.#underWay.get(path) ?? downloadFile({ address: url, path, tries: 1 });
    this.#underWay.set(path, download);
    try {
      await download;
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
    const name = type === DownloadCacheType.MICROMODULE ? moduleFileName(url) : undefined;
    if (name !== undefined) return join(DownloadCacheType.MICROMODULE, name);
    if (type === DownloadCacheType.MICROMODULE)
      this.#options.log.info(`parseMicroUrl error: ${url}`);
    return plainFileName(url);
  }
}

function plainFileName(url: string): string {
  const digest = createHash("sha1").update(url).digest("hex").slice(0, 8);
  const parts = new URL(url).pathname.split(/\/+/);
  return `${digest}_${parts.slice(-2).join("_")}`;
}

/** Module, version and file of a page module's address; nothing for any other. */
function moduleFileName(url: string, host = settings.contentAddress): string | undefined {
  if (!url.startsWith(`${host}/`)) return undefined;
  const [, group, name, version] =
    /^\/+([\w.-]+)\/+([\w.-]+)\/(\d+(?:\.\d+)+)\//.exec(new URL(url).pathname) ?? [];
  if (!version) return undefined;
  return join(`${group}_${name}`, version, `index${extname(new URL(url).pathname)}`);
}

const VERSION = /^\d+\.\d+\.\d+$/;

/** The same file of the next older version that has it. */
async function olderVersion(path: string): Promise<string | undefined> {
  const wanted = basename(dirname(path));
  if (!VERSION.test(wanted)) return undefined;
  const module = dirname(dirname(path));
  const versions = (await readdir(module).catch(() => []))
    .filter((name) => VERSION.test(name) && versionGreater(wanted, name))
    .toSorted((a, b) => (versionGreater(a, b) ? -1 : 1));
  return versions
    .map((version) => join(module, version, basename(path)))
    .find((file) => existsSync(file));
}

async function fileAnswer(path: string): Promise<Response> {
  const { size } = await stat(path);
  return new Response(Readable.toWeb(createReadStream(path)) as ReadableStream, {
    headers: {
      "Content-Type": mime.getType(path) ?? "application/octet-stream",
      "Content-Length": String(size),
    },
  });
}
