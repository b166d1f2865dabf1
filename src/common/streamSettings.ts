import { AudioChannels, AudioMode } from "#common/sound.ts";

/** Size of the stream's picture as the stream settings name it. */
export const Resolution = {
  RESOLUTION_1080X1920: 0,
  RESOLUTION_720X1280: 1,
  RESOLUTION_360X640: 2,
  RESOLUTION_608X1080: 3,
  RESOLUTION_576X1024: 4,
  RESOLUTION_480X864: 5,
  RESOLUTION_4K: 6,
} as const;
export type Resolution = (typeof Resolution)[keyof typeof Resolution];

/** The stream's size as plain numbers, as live settings and remote configuration give them. */
export const ResolutionValue = {
  RESOLUTION_VALUE_1080: 1080,
  RESOLUTION_VALUE_720: 720,
} as const;
export type ResolutionValue = (typeof ResolutionValue)[keyof typeof ResolutionValue];

/** Pictures a second as the stream settings name them. */
export const FrameRate = {
  FRAME_15FPS: 0,
  FRAME_20FPS: 1,
  FRAME_25FPS: 2,
  FRAME_30FPS: 3,
  FRAME_60FPS: 4,
} as const;
export type FrameRate = (typeof FrameRate)[keyof typeof FrameRate];

export const framesPerSecond: Readonly<Record<FrameRate, number>> = {
  [FrameRate.FRAME_15FPS]: 15,
  [FrameRate.FRAME_20FPS]: 20,
  [FrameRate.FRAME_25FPS]: 25,
  [FrameRate.FRAME_30FPS]: 30,
  [FrameRate.FRAME_60FPS]: 60,
};

/** Pictures a second as plain numbers, as live settings and remote configuration give them. */
export const FpsValue = {
  FPS_VALUE_15: 15,
  FPS_VALUE_20: 20,
  FPS_VALUE_25: 25,
  FPS_VALUE_30: 30,
  FPS_VALUE_60: 60,
} as const;
export type FpsValue = (typeof FpsValue)[keyof typeof FpsValue];

/**
 * The encoder as the stream settings name it. `VideoEncoderType` has other numbers for the same
 * encoders.
 */
export const EncoderType = {
  ENCODER_DEFAULT: 0,
  ENCODER_H264_SOFTWARE_X264: 1,
  ENCODER_H264_HARDWARE: 2,
  ENCODER_H265_SOFTWARE_QST265: 3,
  ENCODER_H265_HARDWARE: 4,
} as const;
export type EncoderType = (typeof EncoderType)[keyof typeof EncoderType];

/** How much work the encoder spends on a picture. */
export const EncoderPreset = {
  PRESET_DEFAULT: 0,
  PRESET_VERYFAST: 1,
  PRESET_MEDIUM: 2,
  PRESET_SLOW: 3,
} as const;
export type EncoderPreset = (typeof EncoderPreset)[keyof typeof EncoderPreset];

/** How the program streams, as the workbench holds it and the live settings show it. */
export interface GlobalStreamSetting {
  /** Level of noise suppression. */
  audioDenoise: number;
  audioMode: AudioMode;
  audioChannels: AudioChannels;
  encodeLevel: EncoderPreset;
  encodeType: EncoderType;
  fpsType: FrameRate;
  isLandscape: boolean;
  /** Push to the host's own address. */
  useSelfRtmp: boolean;
  resolutionType: Resolution;
  enable1080PStream: boolean;
  dynamicResolution: boolean;
  has1080: boolean;
  cpuEnableFor1080: boolean;
  gpuEnableFor1080: boolean;
  has30fps: boolean;
  has60fps: boolean;
  /** Viewers may ask to speak. */
  allowedIncomingCall: boolean;
  hideUserNick: boolean;
  showHwEncodeSwitch: boolean;
  openHwEncode: boolean;
  hasVideoSourceExceedLimit: boolean;
  /** The stream without overlays is offered. */
  hasPureFlow: boolean;
  closePureFlow: boolean;
  openAutoTrack: boolean;
  addExistingSource: boolean;
  isSetSyncAudioVideo: boolean;
  isLogoutWhenAppExit: boolean;
  isSupportResizeWindow: boolean;
  streamDelaySecond: number;
  /** 0 = no limit. */
  maxFps: number;
  /** 0 = no limit. */
  maxResolution: number;
}

export const DEFAULT_GLOBAL_SETTING: Readonly<GlobalStreamSetting> = {
  audioDenoise: 1,
  audioMode: AudioMode.NOMAL_MODE,
  audioChannels: AudioChannels.SINGLE,
  encodeLevel: EncoderPreset.PRESET_DEFAULT,
  encodeType: EncoderType.ENCODER_DEFAULT,
  fpsType: FrameRate.FRAME_25FPS,
  isLandscape: false,
  useSelfRtmp: false,
  resolutionType: Resolution.RESOLUTION_720X1280,
  enable1080PStream: false,
  dynamicResolution: false,
  has1080: false,
  cpuEnableFor1080: false,
  gpuEnableFor1080: false,
  has30fps: false,
  has60fps: false,
  allowedIncomingCall: false,
  hideUserNick: false,
  showHwEncodeSwitch: false,
  openHwEncode: false,
  hasVideoSourceExceedLimit: false,
  hasPureFlow: false,
  closePureFlow: false,
  openAutoTrack: false,
  addExistingSource: false,
  isSetSyncAudioVideo: false,
  isLogoutWhenAppExit: false,
  isSupportResizeWindow: false,
  streamDelaySecond: 0,
  maxFps: 0,
  maxResolution: 0,
};
