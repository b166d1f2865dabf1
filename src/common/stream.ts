/** What a display shows. */
export const RenderMode = {
  PREVIEW_RENDERING: 0,
  OUTPUT_RENDERING: 1,
  LINKMIC_RENDERING: 2,
  SCENE_PROJECTION: 3,
  SOURCE_PROJECTION: 4,
  PROJECTION_LINKMIC_RENDERING: 5,
  OVLIVE_D2D1_RENDERING: 6,
} as const;
export type RenderMode = (typeof RenderMode)[keyof typeof RenderMode];

/** Why the push is ended. */
export const StopStreamReason = {
  OVLIVE_STOP_STREAM_REASON_NORMAL: 0,
  OVLIVE_STOP_STREAM_REASON_VYLN_ERROR: 1,
  OVLIVE_STOP_STREAM_REASON_EXTERNAL_ERROR: 2,
} as const;
export type StopStreamReason = (typeof StopStreamReason)[keyof typeof StopStreamReason];

/** Why the engine wants the stream without overlays to end. */
export const PureStreamStopReason = {
  STOP_REASON_USER: 0,
  STOP_REASON_ERROR: 1,
  STOP_REASON_SYSTEM: 2,
  STOP_REASON_CPU: 3,
  STOP_REASON_NETWORK: 4,
} as const;
export type PureStreamStopReason = (typeof PureStreamStopReason)[keyof typeof PureStreamStopReason];

/** Who presents a live that mixes a digital presenter and a real host. */
export const PushStreamType = {
  DIGITAL: "digital",
  NORMAL: "normal",
} as const;
export type PushStreamType = (typeof PushStreamType)[keyof typeof PushStreamType];

/** How good the network is for the push. */
export const NetworkState = {
  OVLIVE_NETWORK_GOOD: 0,
  OVLIVE_NETWORK_NORMAL: 1,
  OVLIVE_NETWORK_BAD: 2,
  OVLIVE_NETWORK_NONE: 3,
} as const;
export type NetworkState = (typeof NetworkState)[keyof typeof NetworkState];

/**
 * The encoder as a switch during the stream names it; `ENCODER_UNDEFINED` keeps the current one.
 */
export const VideoEncoderType = {
  ENCODER_UNDEFINED: 0,
  ENCODER_H264_HARDWARE: 1,
  ENCODER_H264_SOFTWARE_X264: 2,
  ENCODER_H265_HARDWARE: 11,
  ENCODER_H265_SOFTWARE_QST265: 12,
} as const;
export type VideoEncoderType = (typeof VideoEncoderType)[keyof typeof VideoEncoderType];

/** Why the engine went over to another codec, or found none. */
export const CodecFailureReason = {
  NONE: 0,
  PRI_ENCODER_INIT_FAILED: 1,
  PRI_ENCODER_CODEC_FAILED: 2,
  ALL_ENCODER_INIT_FAILED: 3,
  ALL_ENCODER_CODEC_FAILED: 4,
  PRI_DECODER_INIT_FAILED: 5,
  PRI_DECODER_CODEC_FAILED: 6,
  ALL_DECODER_INIT_FAILED: 7,
  ALL_DECODER_CODEC_FAILED: 8,
  HW_ENCODER_FALLBACK_2_SOFT: 9,
  SOFT_ENCODER_FALLBACK_2_HARD: 10,
} as const;
export type CodecFailureReason = (typeof CodecFailureReason)[keyof typeof CodecFailureReason];

/** Which graphics adapters are asked for. */
export const GpuSelection = {
  GPU_FORCE_DISCRETE: 0,
  GPU_FORCE_INTEGRATED: 1,
  GPU_ALL: 2,
} as const;
export type GpuSelection = (typeof GpuSelection)[keyof typeof GpuSelection];

/** Why the engine changed the stream's resolution. */
export const ResolutionChangeReason = {
  RESOLUTION_CHANGE_REASON_MANUAL_SWITCH: 0,
  RESOLUTION_CHANGE_REASON_PEAK_SWITCH: 1,
  RESOLUTION_CHANGE_REASON_BANDWIDTH: 2,
  RESOLUTION_CHANGE_REASON_CPU: 3,
  RESOLUTION_CHANGE_REASON_DROP_FRAME: 4,
  RESOLUTION_CHANGE_REASON_PSNR: 5,
  RESOLUTION_CHANGE_REASON_QUALITY: 6,
  RESOLUTION_CHANGE_REASON_QUALITY_SHAKY: 7,
  RESOLUTION_CHANGE_REASON_QUALITY_OVER_EXPOSURE: 8,
  RESOLUTION_CHANGE_REASON_QUALITY_UNDER_EXPOSURE: 9,
} as const;
export type ResolutionChangeReason =
  (typeof ResolutionChangeReason)[keyof typeof ResolutionChangeReason];

/** What the real-time channel reports. */
export const RtcEventType = {
  OVLIVE_DEGRADETCP_EVENT: 0,
  OVLIVE_CHANNELID_UPDATE_EVENT: 1,
} as const;
export type RtcEventType = (typeof RtcEventType)[keyof typeof RtcEventType];

/** `errorcode` in the extension of a stream-state event and of link-mic errors. */
export const RtcErrorCode = {
  ERROR_QVRT_FAIL: -50,
  ERROR_QVRT_AUTH_FAIL: -51,
  ERROR_QVRT_SIGN_ERROR: -52,
  ERROR_QVRT_MSG_TIME_LIMIT_EXCEEDED: -53,
  ERROR_QVRT_PARAM_ILLEGAL: -54,
  ERROR_QVRT_QUEUE_FULL: -55,
  ERROR_QVRT_TOO_LARGE: -56,
  ERROR_QVRT_NO_NETWORK: -57,
  ERROR_QVRT_SERVER_NOT_AVAILABLE: -58,
  ERROR_QVRT_MSG_TIMEOUT: -59,
  ERROR_DROP_BY_MOBILITY: 221,
  ERROR_STOP_STREAM: 405,
  ERROR_PARAMS_ERROR: 2002,
  ERROR_STATUS_ERROR: 2003,
  ERROR_MEDIA_CONNECT_SFU_FAIL: 2201,
  ERROR_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE: -362,
  ERROR_AUDIO_DEVICE_RUNNING_PLAYOUT_DEVICE: -363,
  ERROR_NO_AUDIO_SEND: 2300,
  ERROR_NO_VIDEO_SEND: 2301,
  ERROR_ALLOC_MEM: -370,
  ERROR_JOINCHANNEL_TIMEOUT: 2100,
  ERROR_MEDIA_CONNECT_PUB_FAIL: 2210,
  ERROR_MEDIA_CONNECT_SUB_FAIL: 2211,
  ERROR_INITIALIZE_QVRT_TRANSPORT_FAIL: -8,
  ERROR_INITIALIZE_QVRT_TRANSPORT_TIMEOUT: -10,
  ERROR_EXPERIMENT_INFO_ERROR: 6000,
} as const;
export type RtcErrorCode = (typeof RtcErrorCode)[keyof typeof RtcErrorCode];

/** What a programme rendered in the background is for. */
export const BackRenderProcessKind = {
  AB_PROCESS: 0,
  LOCAL_PURE_RECORD_PROCESS: 1,
  CLOUD_PURE_STREAM_PROCESS: 2,
} as const;
export type BackRenderProcessKind =
  (typeof BackRenderProcessKind)[keyof typeof BackRenderProcessKind];
