import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { isAssetMissing } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/** A short clip that the service wants played to everybody at its time. */
export interface AtmosphereMaterial {
  uniqId: string;
  /** "-1" is for every host. */
  tag: string;
  /** Milliseconds since 1970, by the service's clock. */
  date: number;
  /** The first address counts. */
  materialLocationPC: readonly string[];
  /** Name of its downloaded file. */
  pcMD5: string;
}

type Timer = ReturnType<typeof setTimeout>;

const FOR_EVERYBODY = "-1";
const SHORTEST_POLL = 1000;
/** Until the service has named another interval. */
const FIRST_POLL = 30_000;

const listOf = <Item>(value: unknown) => (Array.isArray(value) ? (value as Item[]) : []);

/** What the service adds to the programme by its own schedule: clips for all hosts, and cards of goods. */
export class MaterialStore {
  userDarenTags: readonly string[] = [];
  globalAtmosphereConfig: readonly AtmosphereMaterial[] = [];
  materialTimers: Readonly<Record<string, Timer>> = {};
  /** The one whose time has come. */
  atmosphereMaterial: AtmosphereMaterial | undefined = undefined;
  /** The newest that a poll has brought. */
  productInfoCard: Fields | undefined = undefined;
  /** Product cards that are in the programme already. */
  productInfoCardHistory: readonly string[] = localStore.get(StoreKey.SHOWN_CARDS) ?? [];
  productInfoCardLastPmTime = -1;
  /** Cards are asked for at the short interval. */
  productInfoCardEverPmTimeout = false;
  /** The live that is worked for; what comes for another one comes too late. */
  #liveId: string | undefined;
  #schedulePoll: Timer | undefined;
  #cardPoll: Timer | undefined;
  readonly #clockGap: () => number;

  /** `clockGap`: the service's clock minus ours. */
  constructor(clockGap: () => number) {
    this.#clockGap = clockGap;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  hasHadCard(key: string): boolean {
    return (
      this.productInfoCardHistory.includes(key) || localStore.get(StoreKey.REMOVED_CARD) === key
    );
  }

  keepShownCard(key: string): void {
    this.productInfoCardHistory = [...this.productInfoCardHistory, key];
    localStore.set(StoreKey.SHOWN_CARDS, this.productInfoCardHistory);
    localStore.delete(StoreKey.REMOVED_CARD);
  }

  /** The service names the newest card again to the next start, which knows of no other. */
  keepRemovedCard(): void {
    const newest = this.productInfoCardHistory.at(-1);
    if (newest) localStore.set(StoreKey.REMOVED_CARD, newest);
  }

  async initAtmosphereMaterialInfo(liveId: string): Promise<void> {
    this.#begin(liveId);
    clearTimeout(this.#schedulePoll);
    for (const timer of Object.values(this.materialTimers)) clearTimeout(timer);
    this.materialTimers = {};
    void this.#pollSchedule(liveId, FIRST_POLL);
    try {
      const { darenTags, globalAtmosphereConfig } = await liveRoomApi.queryLiveCheckInfo({
        liveId,
      });
      if (liveId !== this.#liveId) return;
      this.userDarenTags = listOf<unknown>(darenTags).map(textOf);
      const mine = new Set([FOR_EVERYBODY, ...this.userDarenTags]);
      this.globalAtmosphereConfig = listOf<AtmosphereMaterial>(globalAtmosphereConfig).filter(
        ({ tag }) => mine.has(textOf(tag)),
      );
      this.checkAtmosphereMaterialDownloading();
    } catch (error) {
      rendererLogger.info("[materials]live check fail", error);
    }
  }

  /** Adds to the schedule; an entry with a known id takes the known one's place. */
  updateAtmosphereMaterialInfo(entries: readonly AtmosphereMaterial[]): void {
    const schedule = new Map(this.globalAtmosphereConfig.map((entry) => [entry.uniqId, entry]));
    for (const entry of entries) schedule.set(entry.uniqId, entry);
    this.globalAtmosphereConfig = [...schedule.values()];
  }

  checkAtmosphereMaterialDownloading(): void {
    for (const { materialLocationPC, pcMD5: fileName } of this.globalAtmosphereConfig) {
      const [url] = listOf<string>(materialLocationPC);
      if (url && isAssetMissing(url)) tellMain(IpcChannel.START_DOWNLOAD_FILE, { url, fileName });
    }
  }

  clearAtmosphereMaterial(): void {
    this.atmosphereMaterial = undefined;
  }

  loopProductInfoCard(liveId: string): void {
    this.#begin(liveId);
    clearTimeout(this.#cardPoll);
    void this.#pollCard(liveId, FIRST_POLL);
  }

  #begin(liveId: string): void {
    this.#liveId = liveId;
  }

  /** Nothing more comes for a live that has ended. */
  leaveLive(): void {
    this.#liveId = undefined;
  }

  /** A lost answer costs no later clip; only the service ends this. */
  async #pollSchedule(liveId: string, interval: number): Promise<void> {
    let next = interval;
    try {
      const answer = await liveRoomApi.fetchGlobalAtmosphere();
      if (liveId !== this.#liveId) return;
      next = (Number(answer.nextTime) || 0) * 1000;
      const entries = listOf<AtmosphereMaterial>(answer.globalAtmosphereConfig);
      const isForAll = textOf(entries[0]?.tag).includes(FOR_EVERYBODY);
      const tags = listOf<unknown>(answer.darenTags).map(textOf);
      if (isForAll || tags.some((tag) => this.userDarenTags.includes(tag)))
        this.updateAtmosphereMaterialInfo(entries);
      this.#waitForClips((Number(answer.filterTime) || 0) * 1000);
      this.checkAtmosphereMaterialDownloading();
    } catch (error) {
      rendererLogger.info("[materials]schedule fail", error);
    }
    if (liveId !== this.#liveId || next <= 0) return;
    clearTimeout(this.#schedulePoll); // of a poll that was begun meanwhile
    this.#schedulePoll = setTimeout(() => void this.#pollSchedule(liveId, next), next);
  }

  /** Only for what comes before the next look at the schedule. */
  #waitForClips(ahead: number): void {
    const now = Date.now() + this.#clockGap();
    for (const clip of this.globalAtmosphereConfig) {
      const left = clip.date - now;
      if (left <= 0 || left >= ahead) continue;
      clearTimeout(this.materialTimers[clip.uniqId]);
      const show = () => {
        this.atmosphereMaterial = clip;
      };
      this.materialTimers = { ...this.materialTimers, [clip.uniqId]: setTimeout(show, left) };
    }
  }

  /** A lost answer costs one card, not those of the whole live. */
  async #pollCard(liveId: string, interval: number): Promise<void> {
    let next = interval;
    try {
      const { cardInfo, ...pace } = await liveRoomApi.pollAiCard({ liveId });
      if (liveId !== this.#liveId) return;
      if (cardInfo) {
        const since =
          Number(cardInfo.effectiveTime) - this.#clockGap() - this.productInfoCardLastPmTime;
        this.productInfoCardEverPmTimeout = since > Number(pace.useSmallPollThreshold);
        this.productInfoCard = fieldsOf(cardInfo);
      }
      const { smallPollFrequency, bigPollFrequency } = pace;
      next =
        Number(this.productInfoCardEverPmTimeout ? smallPollFrequency : bigPollFrequency) ||
        interval;
    } catch (error) {
      rendererLogger.info("[materials]card poll fail", error);
    }
    if (liveId !== this.#liveId) return;
    clearTimeout(this.#cardPoll);
    this.#cardPoll = setTimeout(
      () => void this.#pollCard(liveId, next),
      Math.max(SHORTEST_POLL, next),
    );
  }
}
