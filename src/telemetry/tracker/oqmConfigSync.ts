import { cloneDeep, isEmpty } from "lodash-es";

import type { Stores } from "#common/openStores.ts";
import { OqmTracker } from "#telemetry/tracker/oqmTracker.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

export interface ConfigSyncOptions {
  store: Stores["oqmConfigStore"];
  /** Makes the tracker when it is first needed. */
  createTracker?: (options: Fields) => OqmTracker | Promise<OqmTracker>;
  syncConfig?: boolean;
  /** Forgets what an earlier run has left. */
  clearCachedConfig?: boolean;
}

/** Keeps a tracker's configuration the same in all processes: what one sets reaches the others'. */
export class OqmConfigSync {
  oqmInstance: OqmTracker | undefined;
  readonly #trackerOptions: Fields;
  readonly #options: ConfigSyncOptions;
  #endWatch: (() => void) | undefined;

  constructor(trackerOrOptions: OqmTracker | Fields, options: ConfigSyncOptions) {
    const isTracker = OqmTracker.isTracker(trackerOrOptions);
    if (isTracker) this.oqmInstance = trackerOrOptions;
    this.#trackerOptions = isTracker ? {} : trackerOrOptions;
    this.#options = options;
    if (!this.#isSynced) return;
    if (options.clearCachedConfig) this.clearCachedConfig();
    else this.#takeStored();
    this.#endWatch = options.store.onDidChange("config", (config) => {
      if (!isEmpty(config)) this.oqmInstance?.setConfig(config);
    });
  }

  async init(): Promise<OqmTracker | undefined> {
    if (!this.oqmInstance) {
      this.oqmInstance = await this.#options.createTracker?.(this.#trackerOptions);
      if (this.#isSynced) this.#takeStored();
    }
    return this.oqmInstance;
  }

  clearCachedConfig(): void {
    this.#options.store.clear();
  }

  /** For this tracker and, by the store, for those of all processes. */
  setOqmConfig(config: Fields, replace = false): void {
    if (this.#isSynced) {
      const { store } = this.#options;
      store.set("config", replace ? config : { ...store.get("config"), ...config });
    }
    this.oqmInstance?.setConfig(config);
  }

  stopSyncConfig(): void {
    this.#endWatch?.();
  }

  get #isSynced(): boolean {
    return this.#options.syncConfig ?? true;
  }

  #takeStored(): void {
    const config = this.#options.store.get("config");
    if (!isEmpty(config)) this.oqmInstance?.setConfig(cloneDeep(config));
  }
}
