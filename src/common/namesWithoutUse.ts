/**
 * Names that the service, stored settings and pages of the service speak, and that nothing here asks for
 * yet. Whoever needs one moves it to its subject.
 */

/** What a programme rendered in the background is for. */
export const BackRenderProcessKind = {
  AB_PROCESS: 0,
  LOCAL_PURE_RECORD_PROCESS: 1,
  CLOUD_PURE_STREAM_PROCESS: 2,
} as const;
export type BackRenderProcessKind =
  (typeof BackRenderProcessKind)[keyof typeof BackRenderProcessKind];

/** Which power-level table of the device power configuration applies. */
export const PowerKind = {
  CPU: "cpu",
  GPU: "gpu",
} as const;
export type PowerKind = (typeof PowerKind)[keyof typeof PowerKind];

/** Features checked against each other before use (hot stream, link-mic, pure stream). */
export const FeatureKind = {
  HOT_STREAM: 0,
  LINK_MIC: 1,
  PURE_FLOW: 2,
} as const;
export type FeatureKind = (typeof FeatureKind)[keyof typeof FeatureKind];

/** A live of this business type cannot be resumed on the desktop. */
export const LiveBizType = {
  CHATROOM: "chatroom",
} as const;
export type LiveBizType = (typeof LiveBizType)[keyof typeof LiveBizType];

/** The values that a `monitoringType` setting may have. */
export const NativeMonitoringType = {
  OVLIVE_MONITORING_TYPE_NONE: 0,
  OVLIVE_MONITORING_TYPE_MONITOR_ONLY: 1,
  OVLIVE_MONITORING_TYPE_MONITOR_AND_OUTPUT: 2,
} as const;
export type NativeMonitoringType = (typeof NativeMonitoringType)[keyof typeof NativeMonitoringType];

/** Names under which single frames are taken. */
export const FrameSourceName = {
  CaptureVideo: "CaptureVideo",
} as const;
export type FrameSourceName = (typeof FrameSourceName)[keyof typeof FrameSourceName];

/** Why a media source refused its file. */
export const MediaErrorReason = {
  FILE_SIZE_INVALID: "file_size_invalid",
} as const;
export type MediaErrorReason = (typeof MediaErrorReason)[keyof typeof MediaErrorReason];

/** What a source's own recorder takes. */
export const RecorderType = {
  OVLIVE_RECORDER_TYPE_VIDEO_CAPTURE: 0,
} as const;
export type RecorderType = (typeof RecorderType)[keyof typeof RecorderType];

/** The colour that a green-screen filter takes out. */
export const GreenScreenColor = {
  GREEN: "green",
  BLUE: "blue",
  OTHER: "other",
} as const;
export type GreenScreenColor = (typeof GreenScreenColor)[keyof typeof GreenScreenColor];

/** Receiver of a toast push message; the host shows it for ANCHOR and ALL. */
export const ToastReceiver = {
  ANCHOR: "anchor",
  USER: "user",
  ALL: "all",
} as const;
export type ToastReceiver = (typeof ToastReceiver)[keyof typeof ToastReceiver];

/** The phone in a camera's list of devices; a scene holds at most one. */
export const MOBILE_CAMERA_DEVICE_ID = "ovlive_mobile_camera";

export const ScreenType = { NORMAL: "NORMAL", FOLD: "FOLD" } as const;

export const DeviceType = { PHONE: "PHONE", PAD: "PAD" } as const;

export const DialogTitleIcon = { INFO: "dialog-info" } as const;

/** The layer over the workbench's preview that holds web pages. */
export const PREVIEW_WEBVIEW_LAYER_ID = "previewWrapperWebviewLayer";

export const DIRECTOR_CONTAINER_ID = "director-container";

/** The engine's memory alert when the remote configuration names none. */
export const DEFAULT_OOM_ALERT_THRESHOLD = 200;

/** What the service tells to do when the stream runs hot. */
export const HOT_STREAM_DEGRADE_MODE = {
  reportAndDegrade: "1",
  reportNotDegrade: "0",
  notReportAndDegrade: "-1",
} as const;

export const LIVE_GRADE = { vip: 1, normal: 0 } as const;

/** Push messages about the arriving stream. */
export const LIVE_STREAM_CALLBACK = {
  LIVE_STREAM_CALLBACK_SUCCESS: "liveVideoStreamRestore",
  LIVE_STREAM_CALLBACK_STOPPED: "liveVideoStreamBreak",
} as const;

export const LimitInfoStatus = { START: 1, END: 2 } as const;

export const LimitInfoType = { VIRTUAL_CAMERA: "virtualCamera" } as const;

/** Values of the event that counts successful streams. */
export const STREAM_RESULT = { success: 1, failed: 0 } as const;

/** Scenes kept at the service; each with the scene's id and the milliseconds it took. */
export const SceneSyncEvent = {
  SYNC_UPLOAD_SCENE: "SYNC_UPLOAD_SCENE",
  SYNC_DOWNLOAD_SCENE_FILE: "SYNC_DOWNLOAD_SCENE_FILE",
  SYNC_SCENE_END: "SYNC_SCENE_END",
} as const;
