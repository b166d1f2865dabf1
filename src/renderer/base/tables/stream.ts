import { FpsValue, FrameRate, Resolution, ResolutionValue } from "#common/streamSettings.ts";

/** The frame rate used is the lower of the host's setting and the entry for the remote limit. */
export const MAX_FRAME_RATE_BY_FPS: Readonly<Record<FpsValue, FrameRate>> = {
  60: FrameRate.FRAME_60FPS,
  30: FrameRate.FRAME_30FPS,
  25: FrameRate.FRAME_25FPS,
  20: FrameRate.FRAME_20FPS,
  15: FrameRate.FRAME_15FPS,
};

/** The resolution used is the higher value of setting and entry, which is the smaller picture. */
export const MIN_RESOLUTION_BY_VALUE: Readonly<Record<ResolutionValue, Resolution>> = {
  1080: Resolution.RESOLUTION_1080X1920,
  720: Resolution.RESOLUTION_720X1280,
};

/** By `Resolution`. */
export const RESOLUTION_NAMES = ["1080p", "720p", "360p", "608p", "576p", "480p", "4k"] as const;

/** Least time between pictures when the remote configuration names none. */
export const DEFAULT_VIDEO_DATA_MIN_GAP = 0;

/** Under these keys media callbacks are registered on a source, so that each can go alone. */
export const MEDIA_CALLBACK_KEY = {
  SET_MEDIA_POS_CALL_BACK_SLIDE_TRANSITION: "SET_MEDIA_POS_CALL_BACK_SLIDE_TRANSITION",
  SET_MEDIA_POS_CALL_BACK_GLOBAL: "SET_MEDIA_POS_CALL_BACK_GLOBAL",
  LIMIT_LOCAL_MEDIA_SIZE: "LIMIT_LOCAL_MEDIA_SIZE",
} as const;

/** What the service orders by push message. */
export const RemoteAction = {
  MEDIA_SWITCH: "media_switch",
  PYXO_FILTER_SWITCH: "pyxo_filter_switch",
  LOWER_FRAME_RATE: "lower_frame_rate",
  STOP_PURE_STREAM: "stop_pure_stream",
  STOP_TERMINAL_AI: "stop_terminal_ai",
  SET_VIDEO_CAPTURE: "set_video_capture",
  SET_AUDIO_CAPTURE: "set_audio_capture",
  REMOVE_YQ_REGEDIT: "remove_yq_regedit",
} as const;
export type RemoteAction = (typeof RemoteAction)[keyof typeof RemoteAction];

export const ViolationType = { BLACK_SCREEN_SLIENT: 126 } as const;

/** The engine's memory alert when the remote configuration names none. */
export const DEFAULT_OOM_ALERT_THRESHOLD = 200;
