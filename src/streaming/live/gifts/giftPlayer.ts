import { reaction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { askMainNow } from "#renderer/base/mainProcess.ts";
import { idOf } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { dataOf } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { FaceGiftPlayer } from "#streaming/live/gifts/faceGiftPlayer.ts";
import { enqueued, type Gift, nextGift, withLimit } from "#streaming/live/gifts/giftRules.ts";
import { running } from "#streaming/sdk/programme.ts";
import { sendPureLog } from "#streaming/sdk/usageReports.ts";
import { GiftAlphaVideoType } from "#streaming/state/giftKinds.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const POLL = 10_000;
const WORDS = 36;

/** Areas of the page over which effects play. */
const AREA = {
  reward: "pagePanelReward",
  preview: "previewContainer",
  output: "directorOutputContainer",
} as const;

/** Not once he has said that it is to end: its result comes at any moment. */
function openLive(): string | undefined {
  const live = rootStore().streaming.currentLiveDetail;
  const isOver = running().word.isEnding || live?.roomStatus === LiveRoomStatus.END;
  return isOver ? undefined : live?.id;
}

/** Gifts of viewers: their films play one at a time, the dearest first, over the preview or the panel. */
class GiftPlayer {
  #waiting: readonly Gift[] = [];
  #played: readonly string[] = [];
  #playing: Gift | undefined;
  #limit = 500;
  #validity = 60_000;
  readonly #faces = new FaceGiftPlayer();
  /** A notice below the preview or another size of the window moves what the film lies over. */
  readonly #areas = new ResizeObserver(() => {
    if (this.#playing) this.#place();
  });

  /** Returns what ends it. */
  start(): () => void {
    void this.#readConfig();
    const poll = setInterval(() => void this.#pollFaces(), POLL);
    const ends = [
      reaction(
        () => movedPanels.rewardWindow,
        (window) => {
          rendererLogger.info("[Gift]showRewardType", window, this.#playing !== undefined);
          if (this.#playing) this.#place();
        },
      ),
      reaction(openLive, (_now, before) => before !== undefined && this.#forget()),
    ];
    return () => {
      clearInterval(poll);
      for (const end of ends) end();
    };
  }

  /** They were given in a live that is over, and its result stands where they would play. */
  #forget(): void {
    this.#waiting = [];
    this.#faces.forget();
    rootStore().streaming.streamSdk?.setGiftShowWindowNum(0);
  }

  take(message: PushMessage): void {
    rendererLogger.info("[BeamMsg]event", message.msgData);
    const { giftEffectInfo } = dataOf(message) as { giftEffectInfo?: Partial<Gift> | string };
    const info =
      typeof giftEffectInfo === "string"
        ? (safeJsonParse(giftEffectInfo) as Partial<Gift> | undefined)
        : giftEffectInfo;
    if (!info) return;
    const buildTime = Date.now();
    const messageId = message.msgHeader.messageId ?? String(buildTime);
    const gift = { ...info, buildTime, messageId };
    this.#waiting = enqueued(this.#waiting, gift, this.#limit);
    this.#faces.take(gift);
    this.#next();
  }

  async #readConfig(): Promise<void> {
    try {
      const { giftEffectConfig = {} } = await liveRoomApi.getGiftConfig();
      this.#limit = giftEffectConfig.giftQueueLength || this.#limit;
      this.#validity = (giftEffectConfig.giftMaxValidTime || 60) * 1000;
      this.#faces.limit = this.#limit;
    } catch (error) {
      rendererLogger.info("[Gift]no config", error);
    }
  }

  /** What a push message has not told. */
  async #pollFaces(): Promise<void> {
    try {
      const { list = [] } = await liveRoomApi.pullInteractFaces();
      const buildTime = Date.now();
      for (const gift of list as Partial<Gift>[])
        this.#faces.take({ ...gift, buildTime, messageId: String(buildTime) });
    } catch (error) {
      rendererLogger.info("[Gift]poll fail", error);
    }
  }

  #next(): void {
    const { streaming, giftStore } = rootStore();
    const { streamSdk } = streaming;
    const { giftAlphaVideoEnable, giftAlphaVideoType: area } = giftStore;
    const isAllowed = localStore.isOn(StoreKey.ENABLE_PLAY_GIFT_EFFECTS) && giftAlphaVideoEnable;
    if (!streamSdk || !isAllowed) {
      rendererLogger.info("[Gift]can not play gift");
      this.#show(undefined);
      return;
    }
    if (this.#playing) {
      rendererLogger.info("[Gift]gift is playing!");
      return;
    }
    const waiting = { gifts: this.#waiting, played: this.#played };
    const { gift, rest } = nextGift(waiting, Date.now(), this.#validity);
    this.#waiting = rest;
    rendererLogger.info("[Gift]nextGift", gift?.giftName);
    if (!gift?.animationMp4) {
      rendererLogger.info("[Gift]No gifts left to play.");
      return;
    }
    if (area !== GiftAlphaVideoType.REWARD && area !== GiftAlphaVideoType.PREVIEW) return;
    this.#show(gift);
    this.#place();
    this.#played = withLimit(this.#played, gift.messageId, this.#limit);
    streamSdk.giftPlayerStateCallback((text: unknown) => this.#ended(gift, text), {
      autoRelease: true,
    });
    rendererLogger.info("[Gift]startShowGift", gift.animationMp4);
    streamSdk.startShowGift(gift.animationMp4, `${appInfo.downloadFolder}/giftmp4`);
  }

  #ended(gift: Gift, text: unknown): void {
    const state = (typeof text === "string" ? safeJsonParse(text) : text) as
      | { play_state?: number }
      | undefined;
    const isPlayed = state?.play_state === 0;
    rendererLogger.info(`[Gift]play gift ${isPlayed ? "end" : "error"}`, gift.giftName);
    const log = {
      event_id: "2101",
      page_name: "Page_Trace_Anchor_Live",
      arg1: "gift",
      monitor_map_info: state ?? {},
    };
    sendPureLog(startedEngine(), log, "OriginalEvent");
    this.#show(undefined);
    setTimeout(() => this.#next()); // the engine forgets this callback first
  }

  /** Its words stand where the film plays. */
  #show(gift: Gift | undefined): void {
    this.#playing = gift;
    rootStore().giftStore.setCurrentGift(gift);
    this.#areas.disconnect();
    if (!gift) return;
    for (const id of Object.values(AREA)) {
      const area = document.getElementById(id);
      if (area) this.#areas.observe(area);
    }
  }

  #place(): void {
    const { giftAlphaVideoType } = rootStore().giftStore;
    const streamSdk = startedEngine();
    if (giftAlphaVideoType === GiftAlphaVideoType.PREVIEW) {
      streamSdk.setGiftShowWindowNum(document.getElementById(AREA.output) ? 2 : 1);
      placeOver(0, AREA.preview);
      placeOver(1, AREA.output);
      return;
    }
    streamSdk.setGiftShowWindowNum(1);
    const type = movedPanels.rewardWindow;
    if (!type) {
      placeOver(0, AREA.reward, WORDS);
      return;
    }
    const window = idOf({ type });
    const bounds = askMainNow(IpcChannel.GET_WINDOW_BOUND, { type });
    rendererLogger.info("[Gift]setGiftPos", type, bounds);
    if (window && bounds)
      streamSdk.setGiftPos(0, window, 1, false, 0, 0, bounds.width, bounds.height);
  }
}

/** `below`: pixels that stay free for the gift's words. */
function placeOver(index: number, id: string, below = 0): void {
  const area = document.getElementById(id);
  rendererLogger.info("[Gift]setGiftPos giftPlayAreaElement", id);
  if (!area) return;
  const { x, y, width, height } = area.getBoundingClientRect();
  const window = Number(idOf(ownWindow));
  startedEngine().setGiftPos(index, window, 1, true, x, y, width, height - below);
}

const player = new GiftPlayer();

export const playGifts = (): (() => void) => player.start();

export const takeGift = (message: PushMessage): void => player.take(message);
