/** The words in which a check that somebody asks for speaks: before a live, or by one click. */

export const DiagnosisState = {
  INIT: "init",
  RUNNING: "running",
  EXCELLENT: "excellent",
  ERROR: "error",
  /** By the host, before everything was examined; nothing was found until then. */
  STOPPED: "stopped",
} as const;
export type DiagnosisState = (typeof DiagnosisState)[keyof typeof DiagnosisState];

/** A check goes through the live by these; each gets an answer of its own. */
export const DiagnosisCategory = {
  DEVICE: 0,
  VIDEO: 1,
  SOURCE: 2,
  AUDIO: 3,
  NETWORK: 4,
} as const;
export type DiagnosisCategory = (typeof DiagnosisCategory)[keyof typeof DiagnosisCategory];

/** What is examined. */
export const DiagnosisItem = {
  DEVICE_POWER: 0,
  DEVICE_DRIVER: 1,
  DEVICE_POWER_MODE: 2,
  DEVICE_PLUGIN: 3,
  DEVICE_SLEEP_MODE: 4,
  DEVICE_GPU_USE: 5,
  DEVICE_CPU_USE: 6,
  DEVICE_MEMORY_USE: 7,
  DEVICE_USE: 8,
  DEVICE_DISK_USE: 9,
  DEVICE_CPU_CRASH_RISK: 10,
  CAPTURE_RESOLUTION: 11,
  CAPTURE_FPS: 12,
  CAPTURE_IMAGE_QUALITY: 13,
  MEDIA_SOURCE: 14,
  AUDIO_NO_SOUND: 15,
  AUDIO_NOISE: 16,
  AUDIO_MUITI_SOUND_INPUT: 17,
  NETWORK_STATE: 18,
  NETWORK_VPN: 19,
  PYXO: 20,
  MULTI_CAMERA: 21,
} as const;
export type DiagnosisItem = (typeof DiagnosisItem)[keyof typeof DiagnosisItem];

/** What is found. The numbers are not those of what is examined, though the words are alike. */
export const DiagnosisTipType = {
  NULL: 0,
  DEVICE_POWER: 1,
  DEVICE_DRIVER: 2,
  DEVICE_POWER_MODE: 3,
  DEVICE_PLUGIN: 4,
  DEVICE_SLEEP_MODE: 5,
  DEVICE_GPU_USE: 6,
  DEVICE_CPU_USE: 7,
  DEVICE_MEMORY_USE: 8,
  DEVICE_DISK_USE: 9,
  DEVICE_CPU_CRASH_RISK: 10,
  LOW_RESOLUTION: 11,
  NO_USB3: 12,
  LOW_MAX_RESOLUTION_USB3: 13,
  CAPTURE_FPS: 14,
  CAPTURE_BLACK: 15,
  CAPTURE_BLUR: 16,
  CAPTURE_OVEREXPOSURE: 17,
  CAPTURE_DUMPLICATE: 18,
  MEDIA_ONLINE_RESOLUTION: 19,
  MEDIA_IMAGE_ONLINE_RESOLUTION: 20,
  MEDIA_ONLINE_BITRATE: 21,
  MEDIA_ONLINE_FPS: 22,
  MEDIA_RESOLUTION: 23,
  MEDIA_IMAGE_RESOLUTION: 24,
  MEDIA_BITRATE: 25,
  MEDIA_FPS: 26,
  AUDIO_NO_SOUND: 27,
  AUDIO_NOISE: 28,
  AUDIO_MUITI_SOUND_INPUT: 29,
  NETWORK_LOSS: 30,
  NETWORK_DELAY: 31,
  NETWORK_LOWSPEED: 32,
  NETWORK_VPN: 33,
  NETWORK_UNAVAILABLE: 34,
} as const;
export type DiagnosisTipType = (typeof DiagnosisTipType)[keyof typeof DiagnosisTipType];

/** What mends a finding. */
export const DiagnosisSolutionAction = {
  NULL: 0,
  SWITCH_LOW_POWER_MODE: 1,
  OPEN_TASK_MGR: 2,
  OPEN_BATTERY_SETTING: 3,
  OPEN_SLEEP_SETTING: 4,
  OPEN_FILE_MGR: 5,
  OPEN_PROXY_SETTING: 6,
  OPEN_CAMERA_SETTING: 7,
  OPEN_FILE_MRG_WITH_PATH: 8,
  OPEN_SOURCE_SETTING: 9,
  OPEN_VOL_CONTROL: 10,
  SET_MUTE: 11,
  SET_ORVAPM_SETTING: 12,
  OPEN_DRIVER_DOWNLOAD_PAGE: 13,
  REDUCE_VIDEO_BITRATE: 14,
  OPEN_LINK: 15,
} as const;
export type DiagnosisSolutionAction =
  (typeof DiagnosisSolutionAction)[keyof typeof DiagnosisSolutionAction];

/** How the host hears what came of a fix. */
export const DiagnosisMessageKind = {
  /** At once. */
  MESSAGE: "MESSAGE",
  /** When the engine has answered; until then he sees that it works. */
  ASYNC_MESSAGE: "ASYNC_MESSAGE",
} as const;
export type DiagnosisMessageKind = (typeof DiagnosisMessageKind)[keyof typeof DiagnosisMessageKind];

/** Who asks for a check; the engine says it again with what it has found. */
export const DetectMode = {
  DEFAULT: 0,
  SLIENCE: 1,
  STREAMING: 2,
  COPILOT: 3,
  COPILOT_BY_SOURCE: 4,
} as const;
export type DetectMode = (typeof DetectMode)[keyof typeof DetectMode];

/** What a check that somebody asks for is told, and what it answers. Numbers may come as texts. */

export interface DetectRequest {
  /** Said again in every answer. */
  readonly detectMode?: DetectMode;
  /** Callers name it; each category is answered as soon as it is examined. */
  readonly isBatchCallback?: boolean;
  /** The one camera to examine; absent: all that are shown. */
  readonly cameraUUid?: string | undefined;
  /** Absent: everything. */
  readonly detectTypes?: readonly {
    readonly mainType: DiagnosisCategory;
    /** Absent or empty: all checks of the category. */
    readonly subTypes?: readonly { readonly type: DiagnosisItem }[];
  }[];
}

/** One category's findings. */
export interface DetectResult {
  readonly detectMode: DetectMode;
  readonly mainType: DiagnosisCategory;
  /** No other answer follows. */
  readonly isEnd: boolean;
  readonly tips: readonly DetectFinding[];
}

export interface DetectFinding {
  readonly tipType: DiagnosisTipType | string;
  /** False: this was examined and is well. */
  readonly isException: boolean | string;
  readonly args?: {
    /** Fill the description's placeholders in turn. */
    readonly names?: readonly string[];
    /** Details of the check; a record or its JSON. */
    readonly data?: unknown;
    readonly actions?: readonly SolutionAction[];
  };
}

/** What mends a finding. The engine gets the record whole where the program does not act itself. */
export interface SolutionAction {
  readonly actionType?: DiagnosisSolutionAction | string | undefined;
  /** Of a source or of its sound. */
  readonly uuid?: string;
  readonly param?: unknown;
  readonly [field: string]: unknown;
}

/** What came of it, as far as it is known at once. */
export interface OptimizeOutcome {
  readonly content: string;
  readonly success: boolean;
}
