import { copyFile, mkdir, rename, rm } from "node:fs/promises";
import { basename, join } from "node:path";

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

export class Downloads {
  readonly #parts: string;
  readonly #asked = new Map<string, Download>();
  readonly #running = new Map<string, Download>();

  constructor(parts: string) {
    this.#parts = parts;
  }

  async serve({ browser }: Chromium): Promise<void> {
    await mkdir(this.#parts, { recursive: true });
    browser.on("Browser.downloadWillBegin", ({ guid, url, suggestedFilename }) => {
      const download = this.#asked.get(url);
      if (!download) {
        browser.tell("Browser.cancelDownload", { guid });
        return;
      }
      this.#asked.delete(url);
      this.#running.set(guid, { ...download, suggestedName: suggestedFilename });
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
    await browser.send("Browser.setDownloadBehavior", {
      behavior: "allowAndName",
      downloadPath: this.#parts,
      eventsEnabled: true,
    });
  }

  start(request: DownloadRequest): Promise<string> {
    return new Promise((resolve, reject) => {
      const download = { request, suggestedName: "", resolve, reject };
      this.#asked.set(request.address, download);
      setTimeout(() => {
        if (this.#asked.get(request.address) !== download) return;
        this.#asked.delete(request.address);
        reject(new Error("the download did not start"));
      }, STARTS_IN);
      request.from.run(anchorClick(request.address)).catch(reject);
    });
  }

  async #keep(guid: string, { request, suggestedName }: Download): Promise<string> {
    const part = join(this.#parts, guid);
    const name = basename(request.fileName ?? suggestedName) || "download";
    const path = join(request.folder, name);
    await mkdir(request.folder, { recursive: true });
    await rename(part, path).catch(async () => {
      await copyFile(part, path); // another disk
      await rm(part);
    });
    return path;
  }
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
