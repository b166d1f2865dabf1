import { omit } from "lodash-es";

import { isPreEnvironment } from "#common/environment.ts";
import { type GrayRule, type GrayRuleContext, passesAssetRule } from "#common/grayRule.ts";
import type { Logger } from "#common/logger.ts";
import { qvConfigRecord } from "#common/qvConfig.ts";
import { type RuntimeAsset, RuntimeAssetsStore } from "#common/runtimeAssets.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { fetchRemoteDocument } from "#services/remoteConfig.ts";

/** Asks once for the assets released to this user and answers the pages with them. */
export class RuntimeAssetsManager extends RuntimeAssetsStore {
  readonly #localStore: LocalStore;
  readonly #log: Logger;
  #isLoaded = false;

  constructor(localStore: LocalStore, log: Logger) {
    super();
    this.#localStore = localStore;
    this.#log = log;
  }

  async queryAssets({ reuse = true } = {}): Promise<readonly RuntimeAsset[]> {
    if (reuse && this.#isLoaded) return this.assets;
    try {
      this.setAssets(await this.#query());
    } catch (error) {
      this.#log.info("[RuntimeAssetsManager] queryAssets error: ", error);
      this.clearAssets();
    }
    this.#isLoaded = true;
    return this.assets;
  }

  async #query(): Promise<RuntimeAsset[]> {
    const record = qvConfigRecord("RUNTIME_ASSETS", isPreEnvironment(this.#localStore));
    const document = await fetchRemoteDocument(record, this.#log);
    const entries = (document?.["data"] ?? []) as (RuntimeAsset & { metaData?: GrayRule })[];
    const context = this.#context();
    return entries
      .filter(({ metaData }) => passesAssetRule(metaData ?? {}, context))
      .map((entry) => omit(entry, "metaData"));
  }

  #context(): GrayRuleContext {
    const id = textOf(this.#localStore.get(StoreKey.LOGIN_ID));
    return {
      id,
      mainId: textOf(this.#localStore.get(StoreKey.MAIN_USER_ID)),
      level: Number(this.#localStore.get(StoreKey.ANCHOR_LEVEL)) || 1,
      intervalValue: Number(id.slice(-2)),
      version: textOf(this.#localStore.get(StoreKey.APP_VERSION)),
    };
  }
}
