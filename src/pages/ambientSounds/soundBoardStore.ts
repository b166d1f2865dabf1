import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { Material } from "#gateway/protocol/calls/liveRoom.ts";
import { files } from "#platform/desktop/page/files.ts";
import { assetLocalPath, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, workbenchOf } from "#renderer/base/workbench.ts";
import { queryMaterialGroup } from "#renderer/remote/materialLibrary.ts";
import { Fetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { ambientSounds } from "#windows/ambientSounds.ts";

export const workbench = workbenchOf(ambientSounds);

interface BoardSound extends Material {
  readonly tid?: string;
  readonly name?: string;
  readonly extend?: { readonly basicInfo?: { readonly audioDuration?: number | string } };
}

const TICK = 250;

/** The service's short sounds, and which of them is heard. Nobody tells how far it is: the board counts. */
export class SoundBoardStore {
  readonly fetching = new Fetching("[AtmosphereAudio]no sounds", () => this.#ask());
  current = -1;
  seconds = -1;
  isPaused = true;
  /** By the host: on a busy machine the engine still plays it for a moment, and that is told here. */
  #isHeld = false;
  #clock: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get heard(): Listeners<typeof ambientSounds> {
    return {
      [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START]: ({ currentIndex }) => {
        if (this.#isHeld && currentIndex === this.current) return;
        this.current = currentIndex;
        this.isPaused = false;
        this.seconds = Math.max(0, this.seconds);
        this.#count();
      },
      [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH]: ({ currentIndex }) => {
        if (currentIndex !== this.current) return; // another one is heard already
        this.#rest();
        this.seconds = 0;
        localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, false);
      },
    };
  }

  get sounds(): readonly BoardSound[] {
    return this.fetching.value ?? [];
  }

  async #ask(): Promise<readonly BoardSound[]> {
    const categories = await queryMaterialGroup("320003", { type: "3" });
    const sounds = categories.flatMap(({ materialList }): readonly BoardSound[] => materialList);
    const addresses = sounds.map(({ resourceUrl }) => resourceUrl);
    tellMain(IpcChannel.START_DOWNLOAD_FILE, { url: addresses.filter(isAssetMissing) });
    for (const { tid } of sounds) this.report("mlLiveAmbientItemEXP", { tid });
    const playing = localStore.get(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX) ?? "";
    this.current = playing === "" ? -1 : playing;
    return sounds;
  }

  /** In seconds; the bar of a sound without a length is full at once. */
  lengthOf(sound: BoardSound): number {
    return Number(sound.extend?.basicInfo?.audioDuration ?? 0) || 0;
  }

  press(index: number): void {
    const sound = this.sounds[index];
    if (!sound) return;
    if (index === this.current && !this.isPaused) {
      this.#isHeld = true;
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
    this.#isHeld = false;
    workbench.say(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY, {
      item: { url, name: sound.name ?? "", index, length },
    });
    localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, true);
  }

  #count(): void {
    clearInterval(this.#clock);
    const begun = steadyNow() - 1000 * this.seconds;
    this.#clock = setInterval(() => {
      this.seconds = (steadyNow() - begun) / 1000;
    }, TICK);
  }

  #rest(): void {
    clearInterval(this.#clock);
    this.isPaused = true;
  }

  /** The service looks for these fields in another place than for all others. */
  report(name: string, fields: object = {}): void {
    const user_id = localStore.get(StoreKey.LOGIN_ID);
    const live_id = localStore.get(StoreKey.CURRENT_LIVE_DETAIL)?.id;
    sendUsage(name, {}, { args: { user_id, live_id, ...fields } });
  }
}

/** Once it has been fetched. */
function soundFile(address: string): string | undefined {
  const path = assetLocalPath(address)?.replace(/\.[^./\\]*$/, ".mp3");
  return path && files.exists(path) ? path : undefined;
}
