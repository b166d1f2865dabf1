import { makeAutoObservable } from "mobx";

import { textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rendererMonitor } from "#renderer/base/rendererMonitor.ts";
import {
  afterLiveReviewStore,
  beforeLiveDetectStore,
  duringLiveDetectStore,
} from "#renderer/base/stores.ts";
import {
  type AfterLiveEntry,
  type BeforeLiveEntry,
  type BeforeLiveTip,
  type DuringLiveEntry,
  getMatchedConfigs,
  type PhaseEntry,
  suits,
} from "#renderer/diagnosis/detectConfig.ts";
import { exceptionDetectDefaults } from "#renderer/diagnosis/exceptionDetectDefaults.ts";
import { liveDiagnosisDefaults } from "#renderer/diagnosis/liveDiagnosisDefaults.ts";
import { queryExceptionDetectConfig } from "#renderer/remote/qvConfig.ts";

export interface LiveReview {
  exceptionData: readonly { desc: string | undefined; data: readonly unknown[] }[];
}

type BeforeLiveDetectConfig = ReturnType<typeof beforeRecord>;
type DuringLiveDetectConfig = ReturnType<typeof duringRecord>;
type AfterLiveReviewConfig = ReturnType<typeof afterRecord>;

/**
 * What the program watches for around a live, and what it has found. The workbench fetches it, every
 * other window reads what the workbench has left in the stores. What a page has read once holds for it.
 */
export class ExceptionDetectStore {
  /** How often each tip was shown in this page, by its type. */
  exceptionDetectTipCountMap: Readonly<Record<string, number>> = {};
  beforeLiveDetectConfig: BeforeLiveDetectConfig | undefined = undefined;
  duringLiveDetectConfig: DuringLiveDetectConfig | undefined = undefined;
  afterLiveReviewConfig: AfterLiveReviewConfig | undefined = undefined;
  /** The review that the host sees when the live is over. */
  reviewData: LiveReview | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Fetches what to watch for. Without an answer the last one holds, if it suits this version. */
  async updateExceptionDetectConfig(): Promise<void> {
    const document = await queryExceptionDetectConfig();
    const matched = getMatchedConfigs(document ?? {});
    if (document) {
      beforeLiveDetectStore.set("config", matched.beforeLiveDetect);
      duringLiveDetectStore.set("config", matched.duringLiveDetect);
      afterLiveReviewStore.set("config", matched.afterLiveReview);
    } else {
      const error = new Error("获取异常检测配置失败");
      rendererMonitor.sendJsError(error);
      rendererLogger.info(error.message);
      for (const store of Object.values(phaseStores)) this.clearInvalidCachedConfig(store);
    }
    this.getBeforeLiveDetectConfig(matched.beforeLiveDetect);
    this.getDuringLiveDetectConfig(matched.duringLiveDetect);
    this.getAfterLiveReviewConfig(matched.afterLiveReview);
  }

  /** The entry that was fetched last, as long as it suits this version. */
  clearInvalidCachedConfig(store: PhaseStore): PhaseEntry | undefined {
    const config = cached(store);
    if (config) return config;
    store.delete("config");
    return undefined;
  }

  getBeforeLiveDetectConfig(
    entry: BeforeLiveEntry | undefined = cached(beforeLiveDetectStore),
  ): BeforeLiveDetectConfig | undefined {
    return (this.beforeLiveDetectConfig ??= entry && beforeRecord(entry));
  }

  getDuringLiveDetectConfig(
    entry: DuringLiveEntry | undefined = cached(duringLiveDetectStore),
  ): DuringLiveDetectConfig | undefined {
    return (this.duringLiveDetectConfig ??= entry && duringRecord(entry));
  }

  getAfterLiveReviewConfig(
    entry: AfterLiveEntry | undefined = cached(afterLiveReviewStore),
  ): AfterLiveReviewConfig | undefined {
    return (this.afterLiveReviewConfig ??= entry && afterRecord(entry));
  }

  setReviewData(data: LiveReview | undefined): void {
    this.reviewData = data;
  }
}

const phaseStores = {
  beforeLiveDetect: beforeLiveDetectStore,
  duringLiveDetect: duringLiveDetectStore,
  afterLiveReview: afterLiveReviewStore,
};
type PhaseStore = (typeof phaseStores)[keyof typeof phaseStores];

/** Without one the store gives an entry that is switched off. */
function cached(store: PhaseStore): PhaseEntry | undefined {
  const config = store.getStore().config as PhaseEntry;
  return suits(config) ? config : undefined;
}

const byType = <Entry extends { type: number | string }>(entries: readonly Entry[] = []) =>
  Object.fromEntries(entries.map((entry) => [textOf(entry.type), entry])) as Partial<
    Record<string, Entry>
  >;

const withParams = (tip: BeforeLiveTip) => ({
  ...tip,
  actionParams: safeJsonParse(textOf(tip.actionParams)) as { link?: string } | undefined,
});

const beforeRecord = (entry: BeforeLiveEntry) => ({
  ...entry,
  options: { ...liveDiagnosisDefaults.options, ...entry.options },
  tipConfigMap: byType(entry.detectTipConfig?.map(withParams)),
  detectActionConfigMap: byType(entry.detectActionConfig),
});

const duringRecord = (entry: DuringLiveEntry) => ({
  ...entry,
  options: { ...exceptionDetectDefaults.options, ...entry.options },
  tipConfigMap: byType(entry.detectTipConfig),
});

const afterRecord = (entry: AfterLiveEntry) => ({
  ...entry,
  reviewConfigMap: byType(entry.reviewConfig),
});
