import { makeAutoObservable } from "mobx";

import { steadyNow } from "#common/steadyNow.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { spokenText } from "#streaming/state/spokenText.ts";

/** What the service says about reading aloud; what it leaves out is as in `DEFAULTS`. */
export interface AudioPlayoutConfig {
  /** Milliseconds: a text that has waited so long is not read any more. */
  readonly timeout: number;
  /** Milliseconds between two looks for the next text. */
  readonly interval: number;
  /** Pieces of text that are not read. */
  readonly matchRule: readonly string[];
  /** Texts that may wait; a new one takes the place of the oldest. */
  readonly maxCacheLength: number;
  /** Hosts above this level are not offered it. */
  readonly maxAnchorLevel: number;
}

const DEFAULTS: AudioPlayoutConfig = {
  timeout: 10_000,
  interval: 1000,
  matchRule: [],
  maxCacheLength: 3,
  maxAnchorLevel: 4,
};
/** A text that was handed over is heard within this time, or never. */
const STARTS_WITHIN = 10_000;

/** Viewers' messages that wait to be read aloud into the programme, one after another. */
export class AudioPlayoutStore {
  audioPlayoutConfig: Partial<AudioPlayoutConfig> | undefined = undefined;
  /** Oldest first. */
  audioPlayoutList: readonly { readonly text: string; readonly timestamp: number }[] = [];
  /** A text can be heard now. */
  playing = false;
  audioPlayoutPollingTimer: ReturnType<typeof setInterval> | undefined = undefined;
  readonly #speak: (text: string) => void;
  /** When the last text was handed over, until it is heard. */
  #handedOver = 0;

  constructor(speak: (text: string) => void) {
    this.#speak = speak;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get config(): AudioPlayoutConfig {
    return { ...DEFAULTS, ...this.audioPlayoutConfig };
  }

  /** Hosts above this level are not offered it. */
  getMaxAnchorLevel(): number {
    return this.config.maxAnchorLevel;
  }

  pushText(text: string): void {
    if (text === "") {
      rendererLogger.info("[AudioPlayout]text is invaild", text);
      return;
    }
    const { maxCacheLength, matchRule } = this.config;
    const waiting = this.audioPlayoutList.slice(
      this.audioPlayoutList.length >= maxCacheLength ? 1 : 0,
    );
    const entry = { text: spokenText(text, matchRule), timestamp: steadyNow() };
    this.audioPlayoutList = [...waiting, entry];
  }

  /** Reading aloud is switched on. */
  initAudioPlayoutStatus(): void {
    this.#forgetTexts();
    this.checkPollingAudioPlayoutStatus();
    void this.getAudioPlayoutInfoConfig();
  }

  /** It is switched off. */
  clearAudioPlayoutStatus(): void {
    this.#forgetTexts();
    this.stopPollingAudioPlayoutStatus();
  }

  #forgetTexts(): void {
    this.audioPlayoutList = [];
    this.playing = false;
    this.#handedOver = 0;
  }

  checkPollingAudioPlayoutStatus(): void {
    if (this.audioPlayoutPollingTimer) return;
    rendererLogger.info("[AudioPlayout]startAudioPlayoutStatusPolling");
    const { timeout, interval } = this.config;
    this.audioPlayoutPollingTimer = setInterval(() => this.#speakNext(timeout), interval);
  }

  stopPollingAudioPlayoutStatus(): void {
    if (!this.audioPlayoutPollingTimer) return;
    clearInterval(this.audioPlayoutPollingTimer);
    this.audioPlayoutPollingTimer = undefined;
    rendererLogger.info("[AudioPlayout]stopPollingAudioPlayoutStatus");
  }

  /** A busy machine needs some seconds to make the sound of a text: the next one waits for it. */
  #speakNext(timeout: number): void {
    const now = steadyNow();
    if (this.playing || now - this.#handedOver < STARTS_WITHIN) return;
    const fresh = this.audioPlayoutList.filter(({ timestamp }) => now - timestamp < timeout);
    const [next, ...others] = fresh;
    this.audioPlayoutList = others;
    if (!next) return;
    this.#handedOver = now;
    this.#speak(next.text);
  }

  onStartAudioPlayout(): void {
    this.playing = true;
  }

  /** Also after a failure: one text that cannot be read does not silence the others. */
  onEndAudioPlayout(): void {
    this.playing = false;
    this.#handedOver = 0;
  }

  /** Once a run; the defaults hold until it has come. */
  async getAudioPlayoutInfoConfig(): Promise<void> {
    const kept = localStore.get(StoreKey.AUDIO_PLAYOUT_CONFIG);
    try {
      const config = kept ?? (await liveConfigApi.fetchAudioPlayoutConfig());
      this.audioPlayoutConfig = config;
      if (!kept) localStore.set(StoreKey.AUDIO_PLAYOUT_CONFIG, config);
      rendererLogger.info("[AudioPlayout]getAudioPlayoutInfoConfig", JSON.stringify(config));
    } catch (error) {
      rendererLogger.error("[AudioPlayout]", error);
    }
  }
}
