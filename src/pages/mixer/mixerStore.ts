import { partition } from "lodash-es";
import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { workbench } from "#pages/mixer/workbench.ts";
import type { Listeners } from "#renderer/base/workbench.ts";
import { type SoundEditor, withSetting } from "#renderer/ui/AdvancedAudioSettings.tsx";
import type { OpenedWith } from "#windows/contract.ts";
import type { SoundChange, SoundRecord } from "#windows/messages/sounds.ts";
import type { mixer } from "#windows/mixer.ts";

/** The sounds of the programme as the workbench last told of them, with the host's own changes over them. */
export class MixerStore {
  sounds: readonly SoundRecord[] = [];
  /** A punished host may not change what his viewers hear. */
  isLocked = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  mount({ volcontrols = [] }: OpenedWith<typeof mixer>): void {
    this.#setSounds(volcontrols);
  }

  get heard(): Listeners<typeof mixer> {
    return {
      [IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST]: this.#setSounds,
      [IpcChannel.EVENT_UPDATE_SILENCT_STATUS]: ({ isAllowed }) => {
        this.isLocked = !isAllowed;
      },
    };
  }

  /** The microphone and the desktop first. */
  readonly #setSounds = (sounds: readonly SoundRecord[]): void => {
    this.sounds = partition(sounds, ({ isDefaultDevice }) => isDefaultDevice).flat();
  };

  /** Two cameras may have one name: what counts is the id. */
  editorOf(sound: SoundRecord): SoundEditor {
    const { uuid } = sound;
    return {
      change: (change) => {
        this.#show(uuid, change);
        workbench.say(IpcChannel.EVENT_UPDATE_VOLUME_INFO, { uuid, ...change });
      },
      filter: (type, value) => {
        this.#show(uuid, withSetting(sound, type, value));
        workbench.say(IpcChannel.EVENT_VOLCONTROL_FILTER_ACTION, {
          type,
          filter: { uuid },
          setting: { [type]: value },
        });
      },
    };
  }

  #show(uuid: string, change: SoundChange): void {
    this.sounds = this.sounds.map((sound) =>
      sound.uuid === uuid ? { ...sound, ...change } : sound,
    );
  }

  chooseDevice({ uuid, availableDeviceList }: SoundRecord, deviceId: string): void {
    this.#show(uuid, {
      availableDeviceList: availableDeviceList.map((device) => ({
        ...device,
        selected: device.deviceId === deviceId,
      })),
    });
    workbench.say(IpcChannel.EVENT_UPDATE_VOLUME_DEVICE, { item: { uuid }, deviceId });
  }
}
