import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";

import type { Logger } from "#common/logger.ts";
import type { FileStock } from "#platform/desktop/main/contract.ts";
import {
  CACHE_FOLDER,
  DownloadCacheType,
  moduleFileName,
  olderVersion,
} from "#services/support/cachedFiles.ts";

export interface StockSurroundings {
  /** Where the support process keeps its files too. */
  userData: string;
  /** Of the support process, while there is one. */
  port(): number | undefined;
  headers: Readonly<Record<string, string>>;
  log: Logger;
}

/** Milliseconds for the first file of a new version; the one before is at hand. */
const PATIENCE = 2000;

/** An empty file is what a power cut can leave of one. */
const read = async (path: string) => {
  const content = await readFile(path).catch(() => undefined);
  return content?.length ? content : undefined;
};

/**
 * The service's page modules, as far as the support process has them on the disk. Pages show them long before
 * that process is there, so main reads the files itself. What is missing comes from the service as ever, and
 * the support process fetches it for the next start.
 */
export class ModuleStock implements FileStock {
  readonly #around: StockSurroundings;
  readonly #missing = new Set<string>();
  /** Folders of new versions, and whether their host gives them in time. */
  readonly #late = new Map<string, Promise<boolean>>();

  constructor(around: StockSurroundings) {
    this.#around = around;
  }

  keeps(address: string): boolean {
    return moduleFileName(address) !== undefined;
  }

  async find(address: string): Promise<Buffer | undefined> {
    const isLate = await this.#isLate(address);
    const content = await read(this.#pathOf(address));
    if (!content) {
      this.#missing.add(address);
      void this.fetchMissing();
    }
    return isLate ? ((await this.findSubstitute(address)) ?? content) : content;
  }

  /** Decided once a run by the first file that is asked for: a page is of one version. */
  #isLate(address: string): Promise<boolean> {
    const version = dirname(this.#pathOf(address));
    const isLate = this.#late.get(version) ?? this.#comesLate(address);
    this.#late.set(version, isLate);
    return isLate;
  }

  async #comesLate(address: string): Promise<boolean> {
    const path = this.#pathOf(address);
    if (existsSync(path) || !(await olderVersion(path))) return false;
    try {
      const answer = await fetch(address, { signal: AbortSignal.timeout(PATIENCE) });
      await answer.arrayBuffer();
      return !answer.ok;
    } catch (error) {
      this.#around.log.info("[moduleStock]the version before serves", address, String(error));
      return true;
    }
  }

  async findSubstitute(address: string): Promise<Buffer | undefined> {
    const older = await olderVersion(this.#pathOf(address));
    return older === undefined ? undefined : read(older);
  }

  /** One after the other: nobody waits for them. */
  async fetchMissing(): Promise<void> {
    const { port, headers, log } = this.#around;
    for (const url of this.#missing) {
      if (!port()) return;
      this.#missing.delete(url);
      const query = new URLSearchParams({ url, type: DownloadCacheType.MICROMODULE });
      try {
        const answer = await fetch(`http://localhost:${port()}/download?${query.toString()}`, {
          headers,
        });
        await answer.body?.cancel();
      } catch (error) {
        log.info("[moduleStock]fetch fail", url, (error as Error).message);
      }
    }
  }

  #pathOf(address: string): string {
    return join(this.#around.userData, CACHE_FOLDER, moduleFileName(address) ?? "");
  }
}
