import { readdir, stat } from "node:fs/promises";
import { extname, join } from "node:path";

import type { ObjectStorageClient } from "#support/objectStorage.ts";
import type { SupportLog } from "#support/supportLog.ts";

/** Store files that have grown far beyond their use are sent to the service, each once a run. */
export interface FilesizeCheckOptions {
  /** The folder of the store files. */
  folder: string;
  /** There is none before the host has signed in. */
  storage(): ObjectStorageClient | undefined;
  /** He has signed in, and the service is being asked for his storage. */
  isOpening(): boolean;
  /** Under which the files lie at the service. */
  owner(): string;
  report(name: string, size: number, address: string): void;
  log: SupportLog;
}

const EVERY = 3_600_000;
const LIMIT = 512_000;
/** These may be large. */
const EXCLUDED = ["downloader.json", "power.json"];
const WAIT = { every: 1000, tries: 11 };

export class FilesizeCheck {
  readonly #options: FilesizeCheckOptions;
  readonly #reportedFiles = new Set<string>();
  #timer: NodeJS.Timeout | undefined;

  constructor(options: FilesizeCheckOptions) {
    this.#options = options;
    options.log.info("--- create FilesizeCheck class ---");
  }

  /** Begins once there is a storage to send to. */
  start(): void {
    let tries = 0;
    const wait = setInterval(() => {
      if (this.#options.storage()) {
        clearInterval(wait);
        void this.startProcess();
        this.#timer = setInterval(() => void this.startProcess(), EVERY);
      } else if (!this.#options.isOpening() && ++tries >= WAIT.tries) clearInterval(wait);
    }, WAIT.every);
  }

  /** With a last look. */
  destory(): void {
    if (!this.#timer) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    void this.startProcess();
  }

  async startProcess(): Promise<void> {
    const { log } = this.#options;
    log.info("[FilesizeCheck] checking files...");
    try {
      const files = await this.checkDir();
      await Promise.all(files.map((file) => this.#reportFile(file)));
    } catch (error) {
      log.info("[FilesizeCheck] check error: ", error);
    }
  }

  async checkDir(): Promise<{ name: string; size: number; path: string }[]> {
    const { folder } = this.#options;
    if (!folder) return [];
    const names = (await readdir(folder)).filter(
      (name) =>
        extname(name) === ".json" && !EXCLUDED.includes(name) && !this.#reportedFiles.has(name),
    );
    const files = await Promise.all(
      names.map(async (name) => {
        const path = join(folder, name);
        return { name, size: (await stat(path)).size, path };
      }),
    );
    return files.filter(({ size }) => size > LIMIT);
  }

  async #reportFile({ name, size, path }: { name: string; size: number; path: string }) {
    const { storage, owner, report, log } = this.#options;
    log.info("[FilesizeCheck] report file: ", path);
    const client = storage();
    if (!client) {
      log.info("[FilesizeCheck] ossInstance is null");
      return;
    }
    const address = await client.put(`${owner()}/${Date.now()}/${name}`, path);
    report(name, size, address);
    this.#reportedFiles.add(name);
    log.info(`[FilesizeCheck] report file success: ${name} -> ${address}`);
  }
}
