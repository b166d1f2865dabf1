import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, workbenchOf } from "#renderer/base/workbench.ts";
import { voiceBroadcast } from "#windows/voiceBroadcast.ts";

export const workbench = workbenchOf(voiceBroadcast);

const switches = {
  enterEnable: StoreKey.AUDIO_PLAYOUT_ENTER_ENABLE,
  commentEnable: StoreKey.AUDIO_PLAYOUT_COMMENT_ENABLE,
  linkmicEnable: StoreKey.AUDIO_PLAYOUT_LINKMIC_ENABLE,
} as const;
const values = {
  volume: StoreKey.AUDIO_PLAYOUT_VOLUME,
  rate: StoreKey.AUDIO_PLAYOUT_RATE,
  pitch: StoreKey.AUDIO_PLAYOUT_PITCH,
} as const;

const PICTURE_EVERY = 200;
const PICTURES = 3;
/** A text whose end nobody tells. */
const LONGEST_TEXT = 10_000;

/** What is read aloud and how. The stores keep it, and the workbench reads them for each message. */
export class VoiceSettings {
  enable = localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE);
  enterEnable = localStore.isOn(switches.enterEnable);
  commentEnable = localStore.isOn(switches.commentEnable);
  linkmicEnable = localStore.isOn(switches.linkmicEnable);
  volume = localStore.get(values.volume) ?? 100;
  rate = localStore.get(values.rate) ?? 0;
  pitch = localStore.get(values.pitch) ?? 0;
  /** Which of the speaker's pictures is shown. */
  picture = 0;
  /** The host has asked for a trial that is not over. */
  #isTesting = false;
  #moving: ReturnType<typeof setInterval> | undefined;
  #end: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get heard(): Listeners<typeof voiceBroadcast> {
    return {
      [IpcChannel.EVENT_AUDIO_PLAYOUT_START]: () => {
        if (this.#isTesting) this.#movePicture();
      },
      [IpcChannel.EVENT_AUDIO_PLAYOUT_FINISH]: () => this.#endTest(),
      [IpcChannel.EVENT_AUDIO_PLAYOUT_LINKMIC_STATUS]: ({ enable }) => {
        if (enable) this.setEnabled(false);
      },
    };
  }

  /** Nothing changes while the host speaks with another one. */
  setEnabled(enable: boolean): void {
    rendererLogger.info("[AudioPlayout]UpdateSettings enable", enable);
    if (!enable) this.#endTest();
    if (localStore.isOn(StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS)) return;
    this.enable = enable;
    localStore.set(StoreKey.AUDIO_PLAYOUT_ENABLE, enable);
    workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_SET_ENABLE, { enable });
  }

  setSwitch(name: keyof typeof switches, isOn: boolean): void {
    rendererLogger.info("[AudioPlayout]UpdateSettings", name, isOn);
    this[name] = isOn;
    localStore.set(switches[name], isOn);
  }

  /** The engine hears of it when the slider is let go. */
  setValue(name: keyof typeof values, value: number): void {
    this[name] = value;
    localStore.set(values[name], value);
  }

  applyValue(name: keyof typeof values, value: number): void {
    rendererLogger.info("[AudioPlayout]AfterUpdateSettings", name, value);
    this.setValue(name, value);
    if (name === "volume")
      workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_SET_VOLUME, { volume: value });
    else if (name === "rate")
      workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_SET_RATE, { rate: value });
    else workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_SET_PITCH, { pitch: value });
  }

  test(): void {
    this.#isTesting = true;
    workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_TEST_LISTEN, {});
  }

  #endTest(): void {
    this.#isTesting = false;
    this.#rest();
  }

  #movePicture(): void {
    clearTimeout(this.#end);
    this.#end = setTimeout(() => this.#rest(), LONGEST_TEXT);
    this.#moving ??= setInterval(() => {
      this.picture = (this.picture + 1) % PICTURES;
    }, PICTURE_EVERY);
  }

  #rest(): void {
    clearTimeout(this.#end);
    clearInterval(this.#moving);
    this.#moving = undefined;
    this.picture = 0;
  }
}
