import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material } from "#gateway/protocol/calls/liveRoom.ts";
import { files } from "#platform/desktop/page/files.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { assetLocalPath, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { ambientSounds } from "#windows/ambientSounds.ts";

export const workbench = workbenchOf(ambientSounds);

interface BoardSound extends Material {
  readonly tid?: string;
  readonly name?: string;
  readonly extend?: { readonly basicInfo?: { readonly audioDuration?: number | string } };
}

const LIBRARY = { materialGroupId: "320003", materialType: "3", bizLine: "orvlive" };
const TICK = 250;

/** The service's short sounds, and which of them is heard. Nobody tells how far it is: the board counts. */
export class SoundBoardStore {
  sounds: readonly BoardSound[] = [];
  current = -1;
  seconds = -1;
  isPaused = true;
  #clock: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get heard(): Listeners<typeof ambientSounds> {
    return {
      [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START]: ({ currentIndex }) => {
        if (currentIndex === this.current && !this.isPaused) this.#count();
      },
      [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH]: ({ currentIndex }) => {
        if (currentIndex !== this.current) return; // another one is heard already
        this.#rest();
        this.seconds = 0;
        localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, false);
      },
    };
  }

  async load(): Promise<void> {
    try {
      const { categoryList = [] } = await liveRoomApi.listMaterialCategories(LIBRARY);
      const lists = await Promise.all(
        categoryList.map(({ categoryId, materialGroupId = "", materialType }) =>
          liveRoomApi.listMaterials({
            materialGroupId,
            materialType,
            materialCategoryId: categoryId,
            bizLine: LIBRARY.bizLine,
            bizScene: LIBRARY.bizLine,
          }),
        ),
      );
      this.sounds = lists.flatMap(({ materialList = [] }) => materialList as BoardSound[]);
    } catch (error) {
      rendererLogger.info("[AtmosphereAudio]no sounds", error);
      return;
    }
    const addresses = this.sounds.map(({ resourceUrl }) => resourceUrl);
    shell.post(IpcChannel.START_DOWNLOAD_FILE, { url: addresses.filter(isAssetMissing) });
    for (const { tid } of this.sounds) this.report("mlLiveAmbientItemEXP", { tid });
    const playing = localStore.get<number | "">(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX) ?? "";
    this.current = playing === "" ? -1 : playing;
  }

  /** In seconds; the bar of a sound without a length is full at once. */
  lengthOf(sound: BoardSound): number {
    return Number(sound.extend?.basicInfo?.audioDuration ?? 0) || 0;
  }

  press(index: number): void {
    const sound = this.sounds[index];
    if (!sound) return;
    if (index === this.current && !this.isPaused) {
      this.#rest();
      workbench.say(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_PAUSE, {});
      localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, false);
      return;
    }
    this.report("mlLiveAmbientItemCLK", { tid: sound.tid });
    const url = soundFile(sound.resourceUrl);
    if (!url) {
      toast.error("资源下载失败，请下次重试");
      return;
    }
    const length = this.lengthOf(sound);
    const goesOn = index === this.current && this.seconds < length;
    this.seconds = goesOn ? Math.max(0, this.seconds) : 0;
    this.current = index;
    this.isPaused = false;
    workbench.say(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY, {
      item: { url, name: sound.name ?? "", index, length },
    });
    localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, true);
  }

  #count(): void {
    clearInterval(this.#clock);
    const begun = Date.now() - 1000 * this.seconds;
    this.#clock = setInterval(() => {
      this.seconds = (Date.now() - begun) / 1000;
    }, TICK);
  }

  #rest(): void {
    clearInterval(this.#clock);
    this.isPaused = true;
  }

  /** The service looks for these fields in another place than for all others. */
  report(name: string, fields: object = {}): void {
    const user_id = localStore.get(StoreKey.LOGIN_ID);
    const live_id = localStore.get<{ id?: string }>(StoreKey.CURRENT_LIVE_DETAIL)?.id;
    sendUsage(name, {}, { args: { user_id, live_id, ...fields } });
  }
}

/** Once it has been fetched. */
function soundFile(address: string): string | undefined {
  const path = assetLocalPath(address)?.replace(/\.[^./\\]*$/, ".mp3");
  return path && files.exists(path) ? path : undefined;
}
