/**
 * The kind of a source. `MOCKED_VOLCONTROL_SOURCE` stands for a volume control that has no
 * source of its own.
 */
export const SourceType = {
  IMAGE: 0,
  COLOR: 1,
  SLIDERSHOW: 2,
  AUDIO_INPUT: 3,
  AUDIO_OUTPUT: 4,
  DESKTOP_CAPTURE: 5,
  WINDOW_CAPTURE: 6,
  GAME_CAPTURE: 7,
  CAMERA: 8,
  TEXT: 9,
  MEDIA: 10,
  DECKLINK: 11,
  BROWSER: 12,
  CUSTOM: 13,
  VIDEO_FRAME: 15,
  LYRIC_HELPER: 16,
  VLC_HUMAN: 17,
  GROUP: 18,
  VLC_VIDEO: 19,
  MOBILE_CAMERA: 21,
  TIMER: 22,
  MOCKED_VOLCONTROL_SOURCE: 999999,
} as const;
export type SourceType = (typeof SourceType)[keyof typeof SourceType];

/** Sources that the program knows by their names. */
export const BACKGROUND_MUSIC_SOURCE_NAME = "背景音乐";
export const AMBIENT_SOUND_SOURCE_NAME = "氛围音效";
/** Sources whose name contains it are the program's own: neither counted nor listed for the host. */
export const INVISIBLE_SOURCE_MARK = "UNVISIBLE_SOURCE_NAME";

/** A film that the service has mixed in at the host's place; its source's name begins so. */
export const TIMEPOINT_VIDEO_PREFIX = "unvisibleTimemovingVideoSourceNamePrefix";

/** The property of a camera that holds its device. */
export const VIDEO_DEVICE_ID_PROPERTY = "video_device_id";
/** Part of the device id of another program's virtual camera. */
export const OBS_VIRTUAL_CAMERA_NAME = "OBS Virtual Camera";
/** The kind of device behind a volume control. */
export const DeviceKind = {
  INPUT: 0,
  OUTPUT: 1,
  AUDIO: 2,
  VIDEO: 3,
} as const;
export type DeviceKind = (typeof DeviceKind)[keyof typeof DeviceKind];

/** What a timer source shows, and what it counts to. */
export const TimerShowMode = { Counter: 0, Clock: 1 } as const;
export type TimerShowMode = (typeof TimerShowMode)[keyof typeof TimerShowMode];
export const TimerCounterMode = { Countdown: 0, TargetTime: 1 } as const;
export type TimerCounterMode = (typeof TimerCounterMode)[keyof typeof TimerCounterMode];

export const NO_TIME = "00:00:00";

/** `video_format` of a camera. 1xx packed RGB, 2xx planar YUV, 3xx packed YUV, 4xx compressed. */
export const VideoFormat = {
  Any: 0,
  Unknown: 1,
  ARGB: 100,
  XRGB: 101,
  RGB24: 102,
  I420: 200,
  NV12: 201,
  YV12: 202,
  Y800: 203,
  P010: 204,
  YVYU: 300,
  YUY2: 301,
  UYVY: 302,
  HDYC: 303,
  MJPEG: 400,
  H264: 401,
  HEVC: 402,
} as const;
export type VideoFormat = (typeof VideoFormat)[keyof typeof VideoFormat];

/** Where a new source shows first while the director mode is on. */
export const SourceAddMode = {
  ONLY_PREVIEW: 0,
  ONLY_OUTPUT: 1,
} as const;
export type SourceAddMode = (typeof SourceAddMode)[keyof typeof SourceAddMode];

/** At which stage a source's frame is taken. */
export const SourceFrameStage = {
  SOURCE_COLLECT: 0,
  SOURCE_PRE_TICK: 1,
  SOURCE_PRE_RENDER: 2,
} as const;
export type SourceFrameStage = (typeof SourceFrameStage)[keyof typeof SourceFrameStage];

/** How a source took new settings; `CRASH` is a crashed camera driver. */
export const ExitKind = {
  NORMAL: 0,
  CRASH: 1,
} as const;
export type ExitKind = (typeof ExitKind)[keyof typeof ExitKind];

/** Of which type a property of a source or filter is. */
export const PropertyType = {
  INVALID: 0,
  BOOL: 1,
  INT: 2,
  FLOAT: 3,
  TEXT: 4,
  PATH: 5,
  LIST: 6,
  COLOR: 7,
  BUTTON: 8,
  FONT: 9,
  EDITABLE_LIST: 10,
  FRAME_RATE: 11,
  GROUP: 12,
} as const;
export type PropertyType = (typeof PropertyType)[keyof typeof PropertyType];

/** How a property's list of choices is offered. */
export const ComboType = {
  OBS_COMBO_TYPE_INVALID: 0,
  OBS_COMBO_TYPE_EDITABLE: 1,
  OBS_COMBO_TYPE_LIST: 2,
  OBS_COMBO_TYPE_RADIO: 3,
  OBS_COMBO_TYPE_MOBILE_CAMERA: 4,
} as const;
export type ComboType = (typeof ComboType)[keyof typeof ComboType];

/** Names under which single frames are taken. */
export const FrameSourceName = {
  CaptureVideo: "CaptureVideo",
} as const;
export type FrameSourceName = (typeof FrameSourceName)[keyof typeof FrameSourceName];

/** What a source's own recorder takes. */
export const RecorderType = {
  OVLIVE_RECORDER_TYPE_VIDEO_CAPTURE: 0,
} as const;
export type RecorderType = (typeof RecorderType)[keyof typeof RecorderType];

/** The phone in a camera's list of devices; a scene holds at most one. */
export const MOBILE_CAMERA_DEVICE_ID = "ovlive_mobile_camera";
