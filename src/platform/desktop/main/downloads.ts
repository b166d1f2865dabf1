import { EventEmitter, once } from "node:events";
import { existsSync } from "node:fs";
import { copyFile, mkdir, rename, rm } from "node:fs/promises";
import { basename, join, parse } from "node:path";

import type { Chromium } from "#platform/desktop/main/chromium.ts";
import type { DownloadRequest } from "#platform/desktop/main/contract.ts";

/**
 * Downloads of the pages. Chromium writes each file under a number of its own; the whole file is
 * then moved to its folder and name. Only asked-for downloads are kept.
 */
interface Download {
  request: DownloadRequest;
  suggestedName: string;
  resolve(path: string): void;
  reject(error: Error): void;
}

const STARTS_IN = 15_000;
/** Another one would be carried out by the page. */
const FETCHED = /^(https?|blob|data):/i;

export class Downloads {
  readonly #parts: string;
  /** One begins at a time: a page that follows a second link gives up the first. */
  #beginning: Promise<unknown> = Promise.resolve();
  #next: Download | undefined;
  readonly #news = new EventEmitter<{ begun: []; error: [Error] }>();
  readonly #running = new Map<string, Download>();
  #emptied: Promise<void> | undefined;

  constructor(parts: string) {
    this.#parts = parts;
  }

  async serve({ browser, ended }: Chromium): Promise<void> {
    // what an earlier run began; of this one something may still be on its way to its folder
    this.#emptied ??= rm(this.#parts, { recursive: true, force: true });
    await this.#emptied;
    await mkdir(this.#parts, { recursive: true });
    browser.on("Browser.downloadWillBegin", ({ guid, suggestedFilename }) => {
      const download = this.#next;
      if (!download) {
        browser.tell("Browser.cancelDownload", { guid });
        return;
      }
      this.#next = undefined;
      this.#running.set(guid, { ...download, suggestedName: suggestedFilename });
      this.#news.emit("begun");
    });
    browser.on("Browser.downloadProgress", ({ guid, receivedBytes, totalBytes, state }) => {
      const download = this.#running.get(guid);
      if (!download) return;
      download.request.onProgress?.(receivedBytes, totalBytes);
      if (state === "inProgress") return;
      this.#running.delete(guid);
      if (state === "completed") this.#keep(guid, download).then(download.resolve, download.reject);
      else download.reject(new Error("the download was cancelled"));
    });
    void ended.then(() => {
      for (const { reject } of this.#running.values()) reject(new Error("Chromium has ended"));
      this.#running.clear();
    });
    await browser.send("Browser.setDownloadBehavior", {
      behavior: "allowAndName",
      downloadPath: this.#parts,
      eventsEnabled: true,
    });
  }

  /** The link of the download that begins has led to nothing. */
  refused(reason: string): void {
    if (this.#next) this.#news.emit("error", new Error(reason));
  }

  start(request: DownloadRequest): Promise<string> {
    if (!FETCHED.test(request.address)) return Promise.reject(new Error("no address of a file"));
    return new Promise((resolve, reject) => {
      const download = { request, suggestedName: "", resolve, reject };
      this.#beginning = this.#beginning.then(() => this.#begin(download));
    });
  }

  async #begin(download: Download): Promise<void> {
    const { address, from } = download.request;
    const begun = once(this.#news, "begun", { signal: AbortSignal.timeout(STARTS_IN) });
    this.#next = download;
    try {
      await Promise.all([begun, from.run(anchorClick(address))]);
    } catch (error) {
      download.reject(new Error("the download did not start", { cause: error }));
    } finally {
      this.#next = undefined;
    }
  }

  async #keep(guid: string, { request, suggestedName }: Download): Promise<string> {
    const part = join(this.#parts, guid);
    const name = basename(request.fileName ?? suggestedName) || "download";
    try {
      await mkdir(request.folder, { recursive: true });
      const path = freePath(request.folder, name);
      await rename(part, path).catch(() => copyFile(part, path)); // another disk
      return path;
    } finally {
      await rm(part, { force: true }); // a copy needs it no more, and nobody asks for one that failed
    }
  }
}

/** The folder is the host's: what he has there under the same name stays. */
function freePath(folder: string, name: string): string {
  const { name: stem, ext } = parse(name);
  let path = join(folder, name);
  for (let count = 1; existsSync(path); count++) path = join(folder, `${stem} (${count})${ext}`);
  return path;
}

function anchorClick(address: string): string {
  return `(() => {
    const link = document.createElement("a");
    link.href = ${JSON.stringify(address)};
    link.download = "";
    document.body.append(link);
    link.click();
    link.remove();
  })()`;
}
