import { AudioChannels } from "#common/sound/audioChannels.ts";
import { AudioMode } from "#common/sound/audioMode.ts";
import { EncoderPreset } from "#common/stream/encoderPreset.ts";
import { EncoderType } from "#common/stream/encoderType.ts";
import { FrameRate } from "#common/stream/frameRate.ts";
import { Resolution } from "#common/stream/resolution.ts";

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
