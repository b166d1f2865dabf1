import { makeAutoObservable, runInAction } from "mobx";

import { isSameString } from "#common/text.ts";
import { greenMaterialApi } from "#gateway/client/api/greenMaterialApi.ts";
import type { Background, BackgroundOrigin } from "#gateway/protocol/calls/greenMaterial.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

const PAGE_SIZE = 10;
/** Impatient presses within this are one. */
const LIMIT = 200;

/** The backgrounds of the open tab, page by page. */
export class MaterialStore {
  typeChoice: BackgroundOrigin = "";
  showDataList: readonly Background[] = [];
  loading = false;
  hasMore = false;
  #pageNum = 1;
  /** Counts first pages: an answer for another list is dropped. */
  #list = 0;
  #askedAt = 0;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  changeTabType(type: BackgroundOrigin): void {
    this.typeChoice = type;
    this.showDataList = [];
    void this.reload();
  }

  /** From the first page on; what is shown stays until that has come. */
  async reload(): Promise<void> {
    this.#list++;
    this.#pageNum = 1;
    await this.#load();
  }

  refresh(): void {
    if (this.#isTooSoon()) return;
    void this.reload();
  }

  loadMore(): void {
    if (this.loading || !this.hasMore || this.#isTooSoon()) return;
    void this.#load();
  }

  #isTooSoon(): boolean {
    const before = this.#askedAt;
    this.#askedAt = Date.now();
    return this.#askedAt - before < LIMIT;
  }

  async #load(): Promise<void> {
    const list = this.#list;
    const pageNum = this.#pageNum;
    this.loading = true;
    try {
      const answer = await greenMaterialApi.listMaterials({
        listType: this.typeChoice,
        pageNum,
        pageSize: PAGE_SIZE,
      });
      if (list !== this.#list) return;
      runInAction(() => {
        const known = pageNum === 1 ? [] : this.showDataList;
        this.showDataList = [...known, ...(answer.list ?? [])];
        this.#pageNum = pageNum + 1;
        this.hasMore = isSameString(answer.hasNext, true);
      });
    } catch (error) {
      rendererLogger.error("[green-material]list", error);
    } finally {
      if (list === this.#list) this.loading = false;
    }
  }
}
