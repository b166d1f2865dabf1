import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

import { settings } from "#common/settings.ts";
import { versionGreater } from "#common/version.ts";

/** How the support process names the remote files that it keeps; main looks for page modules among them. */
export const DownloadCacheType = { DEFAULT: "default", MICROMODULE: "micro-module" } as const;
export type DownloadCacheType = (typeof DownloadCacheType)[keyof typeof DownloadCacheType];

/** In the data folder. */
export const CACHE_FOLDER = "Support/download";

export function plainFileName(url: string): string {
  const digest = createHash("sha1").update(url).digest("hex").slice(0, 8);
  const parts = new URL(url).pathname.split(/\/+/);
  return `${digest}_${parts.slice(-2).join("_")}`;
}

/** Module, version and file of a page module's address; nothing for any other. */
export function moduleFileName(url: string): string | undefined {
  if (!url.startsWith(`${settings.contentAddress}/`)) return undefined;
  const [, group, name, version, file] =
    /^\/+([\w.-]+)\/+([\w.-]+)\/(\d+(?:\.\d+)+)\/(.*[^/])$/.exec(new URL(url).pathname) ?? [];
  if (!version || !file) return undefined;
  const flat = file.replaceAll(/\/+/g, "_"); // a module may have several of a kind
  return join(DownloadCacheType.MICROMODULE, `${group}_${name}`, version, flat);
}

const VERSION = /^\d+\.\d+\.\d+$/;

/** Folders of the same module's versions before the one of this file, the newest first. */
export async function olderVersions(path: string): Promise<string[]> {
  const wanted = basename(dirname(path));
  if (!VERSION.test(wanted)) return [];
  const module = dirname(dirname(path));
  return (await readdir(module).catch(() => []))
    .filter((name) => VERSION.test(name) && versionGreater(wanted, name))
    .toSorted((a, b) => (versionGreater(a, b) ? -1 : 1))
    .map((version) => join(module, version));
}

/** The same file of the next older version that has it. */
export async function olderVersion(path: string): Promise<string | undefined> {
  const files = (await olderVersions(path)).map((version) => join(version, basename(path)));
  return files.find((file) => existsSync(file));
}
