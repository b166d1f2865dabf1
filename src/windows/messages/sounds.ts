import { IpcChannel } from "#common/ipcChannel.ts";
import type { DeviceKind, SourceType } from "#common/sources.ts";
import type { Property } from "#platform/media/client/property.ts";
import { record, text, value, whole } from "#windows/contract.ts";

/** One sound of the programme, as the mixer's controls tell of it. */
export interface SoundRecord {
  readonly uuid: string;
  readonly name: string;
  readonly muted: boolean;
  readonly type?: DeviceKind | undefined;
  readonly sourceType?: SourceType | undefined;
  readonly info: {
    readonly volume?: number;
    readonly volume_minimum?: number;
    readonly volume_maximum?: number;
  };
  /** Milliseconds. */
  readonly syncOffset: {
    readonly cur_sync?: number;
    readonly minimum?: number;
    readonly maximum?: number;
  };
  readonly balance: {
    readonly balance?: number;
    readonly minimum?: number;
    readonly maximum?: number;
  };
  readonly audioMonitoring: {
    readonly monitor_value?: number;
    readonly monitor_item?: readonly { readonly type: number; readonly desc: string }[];
  };
  readonly isForceMono: boolean;
  readonly useDeviceTiming: boolean;
  readonly isDefaultDevice: boolean;
  /** Nobody is heard by this microphone: it is not there, or the host has chosen none. */
  readonly isLost: boolean;
  readonly availableDeviceList: readonly SoundDevice[];
  readonly dumpEnableFilterProperty?: Property | undefined;
  readonly ansModeFilterProperty?: Property | undefined;
  readonly ansAiEnableFilterProperty?: Property | undefined;
  readonly agcCompressionFilterProperty?: Property | undefined;
  readonly agcAdptiveFilterProperty?: Property | undefined;
}

export interface SoundDevice {
  readonly deviceId: string;
  readonly deviceName: string;
  readonly selected: boolean;
}

/** What a host has changed: only those fields are there, so that an old copy undoes nothing. */
export type SoundChange = Partial<SoundRecord>;

/** Settings of the sound filter that hosts change, and where the record tells of each. */
export const SOUND_FILTER_FIELDS = {
  DUMP_ENABLE: "dumpEnableFilterProperty",
  ANS_AI_ENABLE: "ansAiEnableFilterProperty",
  ANS_MODE: "ansModeFilterProperty",
  AGC_ADPTIVE: "agcAdptiveFilterProperty",
  AGC_COMPRESSION_DB: "agcCompressionFilterProperty",
} as const;
export type SoundFilterSetting = keyof typeof SOUND_FILTER_FIELDS;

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
