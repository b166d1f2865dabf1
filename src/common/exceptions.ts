/** The words in which the engine reports by itself what goes wrong while a live runs. */

/** What an exception concerns. */
export const ExceptionDetectType = {
  ACTIVE_CALL: 0,
  PERFORMANCE: 1,
  SOURCE_COST: 2,
  SOURCE_OPEN: 3,
  AUDIO: 4,
  NETWORK: 5,
  USB: 6,
  FFMPEG_SOURCE_INFO: 7,
  ADJUST_TARGET_FPS: 8,
  STREAM_STATE: 9,
  DSHOW: 10,
  /** The program's own, from what the service says about the stream's quality. */
  LOW_QUALITY: 11,
} as const;
export type ExceptionDetectType = (typeof ExceptionDetectType)[keyof typeof ExceptionDetectType];

/** What the program mends by itself. */
export const AutoOptimizeActionType = {
  NULL: 0,
  MUTE: 1,
  SET_VOLUME: 2,
  SET_ORVAPM_PARAM: 3,
  CAMERA_UPDATE: 4,
  OPEN_URL: 5,
  REDUCE_VIDEO_BITRATE: 6,
} as const;
export type AutoOptimizeActionType =
  (typeof AutoOptimizeActionType)[keyof typeof AutoOptimizeActionType];

/** What has gone wrong; the service's settings explain each to the host. */
export const ExceptionTipType = {
  NULL: 0,
  LOW_RESOLUTION: 1,
  LOW_RESOLUTION_NO_USB3: 2,
  LOW_MAX_RESOLUTION_USB3: 3,
  LOW_MAX_RESOLUTION_NO_USB3: 4,
  LOW_FPS: 5,
  HIGH_BITRATE: 6,
  BOTH_LOW_FPS_HIGH_BITRATE: 7,
  SOURCE_RENDER_COST: 8,
  BEAUTY_RENDER_COST: 9,
  PULL_TO_PUSH_COST: 10,
  SOURCE_OPEN_COST: 11,
  NETWORK_ERROR: 12,
  CPU_3RD_COST: 13,
  GPU_3RD_COST: 14,
  MEMORY_3RD_COST: 15,
  NO_SOUND: 16,
  LOW_SOUND: 17,
  HIGH_SOUND: 18,
  NOISE_SOUND: 19,
  MUITI_SOUND_INPUT: 20,
  ADJUST_TARGET_FPS: 21,
  SOURCE_RENDER_COST_ONLINE_IMAGE: 22,
  STREAM_ERROR: 23,
  PURE_STREAM_ERROR: 24,
  ECHO_LEAK: 25,
  CAPTURE_BLACK: 26,
  CAPTURE_REPEAT: 27,
  CAPTURE_TIMESTAMP_REPEAT: 28,
  VIDEO_HIGH_RESOLUTION: 29,
  AUDIO_BAD_MUTE: 30,
} as const;
export type ExceptionTipType = (typeof ExceptionTipType)[keyof typeof ExceptionTipType];

/** The button of a tip. */
export const ExceptionActionType = {
  NULL: 0,
  OPEN_TSKMGR: 1,
  OPEN_VOLCONTROL: 2,
  AUTO_OPTIMIZE: 3,
} as const;
export type ExceptionActionType = (typeof ExceptionActionType)[keyof typeof ExceptionActionType];

/** How bad it is. */
export const TipLevel = {
  WARN: "warn",
  ERROR: "error",
} as const;
export type TipLevel = (typeof TipLevel)[keyof typeof TipLevel];

export interface TipTag {
  label: string;
  type?: string;
}

/** What the program can mend by itself. */
export interface AutoOptimizeAction {
  /** Of a source or of its sound. */
  uuid?: string;
  type?: unknown;
  param?: unknown;
}

/** What went wrong while a live runs, as the engine says it. Numbers may come as texts. */
export interface DetectedException {
  type?: number | string;
  /** Milliseconds. */
  timestamp?: number | string;
  data?: {
    tips_type?: number | string;
    /** One that is not stands for itself, however alike another is. */
    unique?: unknown;
    title?: string;
    desc?: string;
    tags?: readonly TipTag[];
    args?: { names?: readonly string[]; actions?: readonly AutoOptimizeAction[] };
  };
}
