import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { record, text, value, whole } from "#windows/contract.ts";
import type { SoundChange, SoundFilterSetting } from "#windows/soundRecord.ts";

/** What every window says that changes a sound of the programme. */
export const soundChanges = {
  [IpcChannel.EVENT_UPDATE_VOLUME_INFO]: whole<SoundChange & { readonly uuid: string }>(),
  [IpcChannel.EVENT_VOLCONTROL_FILTER_ACTION]: {
    type: value<SoundFilterSetting>(),
    /** The sound that is meant. */
    filter: record<{ readonly uuid: string }>(),
    setting: record<{ readonly [Name in SoundFilterSetting]?: unknown }>(),
  },
} as const;

/** Devices are chosen in the mixer only. */
export const deviceChanges = {
  [IpcChannel.EVENT_GET_VOLUME_DEVICE]: {},
  [IpcChannel.EVENT_UPDATE_VOLUME_DEVICE]: {
    item: record<{ readonly uuid: string }>(),
    deviceId: text,
  },
} as const;
