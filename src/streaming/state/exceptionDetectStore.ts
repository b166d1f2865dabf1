import { makeAutoObservable } from "mobx";

import { isVersionInRange } from "#common/config/version.ts";
import { isSameString } from "#common/text/textForm.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  afterLiveReviewStore,
  beforeLiveDetectStore,
  duringLiveDetectStore,
} from "#renderer/base/stores.ts";
import { queryExceptionDetectConfig } from "#renderer/remote/qvConfig.ts";

/** What holds for some versions of the program; the first one that suits counts. */
interface PhaseEntry {
  enable?: unknown;
  minVersion?: string;
  maxVersion?: string;
  detectTipConfig?: readonly DetectTip[];
  reviewConfig?: readonly ReviewHeading[];
}

/** What a trouble says to the host, by its kind. */
export interface DetectTip {
  type: number | string;
  /** Under which heading of the review it stands. */
  reviewType?: string | number;
  reviewData?: readonly ReviewAdvice[];
}

export interface ReviewAdvice {
  suggestionType?: string | number;
  [field: string]: unknown;
}

/** A heading of the review after a live. */
export interface ReviewHeading {
  type: number | string;
  desc?: string;
  /** The advice of all its troubles stands together. */
  needMerge?: boolean;
  mergeSeparator?: string;
}

export interface LiveReview {
  exceptionData: readonly { desc: string | undefined; data: readonly unknown[] }[];
}

/** What the program watches for around a live, and what it has found. */
export class ExceptionDetectStore {
  /** How often each tip was shown in this page, by its type. */
  exceptionDetectTipCountMap: Readonly<Record<string, number>> = {};
  duringLiveDetectConfig: { tipConfigMap: Readonly<Record<string, DetectTip>> } | undefined =
    undefined;
  afterLiveReviewConfig: { reviewConfigMap: Readonly<Record<string, ReviewHeading>> } | undefined =
    undefined;
  /** The review that the host sees when the live is over. */
  reviewData: LiveReview | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Fetches what to watch for. Without an answer the last one holds, if it suits this version. */
  async updateExceptionDetectConfig(): Promise<void> {
    const document = await queryExceptionDetectConfig();
    if (!document) rendererLogger.info("获取异常检测配置失败");
    for (const [name, store] of Object.entries(phaseStores)) {
      const list = document ? document[name] : [store.get("config")];
      const entry = Array.isArray(list) ? (list as PhaseEntry[]).find(suits) : undefined;
      if (entry) store.set("config", entry);
      else store.delete("config");
    }
    this.takeConfig();
  }

  private takeConfig(): void {
    const during = duringLiveDetectStore.get("config") as PhaseEntry | undefined;
    const after = afterLiveReviewStore.get("config") as PhaseEntry | undefined;
    this.duringLiveDetectConfig = { tipConfigMap: byType(during?.detectTipConfig) };
    this.afterLiveReviewConfig = isSameString(after?.enable, true)
      ? { reviewConfigMap: byType(after?.reviewConfig) }
      : undefined;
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

const suits = (entry: PhaseEntry | undefined): boolean =>
  isSameString(entry?.enable, true) && isVersionInRange(appInfo.version, entry ?? {});

const byType = <Entry extends { type: number | string }>(entries: readonly Entry[] = []) =>
  Object.fromEntries(entries.map((entry) => [String(entry.type), entry]));
