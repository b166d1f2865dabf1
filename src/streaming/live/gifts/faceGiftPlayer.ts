import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { extractedAssetFolder, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { downloaderStore, localStore } from "#renderer/base/stores.ts";
import { type Gift, isSameGift, withLimit } from "#streaming/live/gifts/giftRules.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const FETCHED_WITHIN = 3000;
const WORN_FOR = 5000;

/** Gifts that the host wears on his face for some seconds, one after another. */
export class FaceGiftPlayer {
  #waiting: readonly Gift[] = [];
  #played: readonly string[] = [];
  #playing: Gift | undefined;
  limit = 500;

  take(gift: Gift): void {
    if (!isSameString(gift.faceGift, true) || !gift.faceGiftUrl) return;
    if (this.#waiting.some((other) => isSameGift(other, gift))) return;
    this.#waiting = withLimit(this.#waiting, gift, this.limit);
    this.#next();
  }

  forget(): void {
    this.#waiting = [];
  }

  #next(): void {
    const areWanted = rootStore().giftStore.giftAlphaVideoEnable;
    if (!areWanted || !localStore.isOn(StoreKey.ENABLE_PLAY_FACE_GIFT_EFFECTS)) {
      rendererLogger.info("[Gift]can not play face gift");
      this.#waiting = []; // nobody wears them all at once later
      return;
    }
    if (this.#playing) {
      rendererLogger.info("[Gift]face gift is playing!");
      return;
    }
    const at = this.#waiting.findIndex(
      ({ transactionId = "" }) => !this.#played.includes(transactionId),
    );
    const gift = this.#waiting[at];
    this.#waiting = at < 0 ? [] : this.#waiting.slice(at + 1);
    rendererLogger.info("[Gift]nextFaceGift", gift?.faceGiftUrl);
    if (!gift?.faceGiftUrl) {
      rendererLogger.info("[Gift]No face gifts left to play.");
      return;
    }
    const url = gift.faceGiftUrl;
    this.#playing = gift;
    if (!isAssetMissing(url)) {
      this.#wear(gift, url);
      return;
    }
    tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
    setTimeout(() => {
      const files = downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP);
      if (files?.[url]) this.#wear(gift, url);
      else this.#end(url);
    }, FETCHED_WITHIN);
  }

  #wear({ transactionId = "" }: Gift, url: string): void {
    this.#played = withLimit(this.#played, transactionId, this.limit);
    const mediaAIPath = extractedAssetFolder(url) ?? "";
    const face = rootStore().streaming.getCurrentDefaultCamera()?.filterOf(BEAUTY_FILTER);
    if (face) {
      face.changeMeanwhile({ mediaAIPath }, { after: WORN_FOR });
      rendererLogger.info("[Gift]startPlayFaceGift succ", mediaAIPath);
      sendTrace(startedEngine(), "faceGift", { mediaAIPath });
    }
    setTimeout(() => this.#end(url), WORN_FOR);
  }

  #end(url: string): void {
    rendererLogger.info("[Gift]play face gift end", url);
    this.#playing = undefined;
    this.#next();
  }
}
