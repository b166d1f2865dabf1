import { readFile } from "node:fs/promises";
import { join } from "node:path";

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

const read = (path: string) => readFile(path).catch(() => undefined);

/**
 * The service's page modules, as far as the support process has them on the disk. Pages show them long before
 * that process is there, so main reads the files itself. What is missing comes from the service as ever, and
 * the support process fetches it for the next start.
 */
export class ModuleStock implements FileStock {
  readonly #around: StockSurroundings;
  readonly #missing = new Set<string>();

  constructor(around: StockSurroundings) {
    this.#around = around;
  }

  keeps(address: string): boolean {
    return moduleFileName(address) !== undefined;
  }

  async find(address: string): Promise<Buffer | undefined> {
    const content = await read(this.#pathOf(address));
    if (!content) {
      this.#missing.add(address);
      void this.fetchMissing();
    }
    return content;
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
