import { makeAutoObservable, runInAction } from "mobx";

import { isSameString } from "#common/text.ts";
import { greenMaterialApi } from "#gateway/client/api/greenMaterialApi.ts";
import type { Background, BackgroundOrigin } from "#gateway/protocol/calls/greenMaterial.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";

const PAGE_SIZE = 10;
/** Impatient presses within this are one. */
const LIMIT = 200;
const FAILED = "加载失败，请稍后重试";

/** The backgrounds of the open tab, page by page. */
export class MaterialStore {
  typeChoice: BackgroundOrigin = "";
  /** Nothing until the first page has come. */
  value: readonly Background[] | undefined = undefined;
  loading = false;
  hasMore = false;
  /** Of the last try, in words for the host. */
  failure: string | undefined = undefined;
  #pageNum = 1;
  /** Counts first pages: an answer for another list is dropped. */
  #list = 0;
  #askedAt = 0;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  changeTabType(type: BackgroundOrigin): void {
    this.typeChoice = type;
    this.value = undefined;
    void this.load();
  }

  /** From the first page on; what is shown stays until that has come. */
  async load(): Promise<void> {
    this.#list++;
    this.#pageNum = 1;
    await this.#loadPage();
  }

  async refresh(): Promise<void> {
    if (this.#isTooSoon()) return;
    await this.load();
    if (this.failure !== undefined && this.value) toast.error(this.failure);
  }

  loadMore(): void {
    if (this.loading || !this.hasMore || this.#isTooSoon()) return;
    void this.#loadPage();
  }

  #isTooSoon(): boolean {
    const before = this.#askedAt;
    this.#askedAt = Date.now();
    return this.#askedAt - before < LIMIT;
  }

  async #loadPage(): Promise<void> {
    const list = this.#list;
    const pageNum = this.#pageNum;
    this.loading = true;
    this.failure = undefined;
    try {
      const answer = await greenMaterialApi.listMaterials({
        listType: this.typeChoice,
        pageNum,
        pageSize: PAGE_SIZE,
      });
      if (list !== this.#list) return;
      runInAction(() => {
        const known = (pageNum > 1 && this.value) || [];
        this.value = [...known, ...(answer.list ?? [])];
        this.#pageNum = pageNum + 1;
        this.hasMore = isSameString(answer.hasNext, true);
      });
    } catch (error) {
      rendererLogger.error("[green-material]list", error);
      if (list === this.#list) runInAction(() => (this.failure = FAILED));
    } finally {
      if (list === this.#list) this.loading = false;
    }
  }
}
