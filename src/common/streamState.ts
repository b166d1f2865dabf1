import { isSameString, isValueOf, nameOf } from "#common/text.ts";

/** The codes of the stream-state callback. */
export const StreamingState = {
  STREAMING_STARTING: 0,
  STREAMING_STARTED: 1,
  STREAMING_STARTED_FAILED: 2,
  STREAMING_STOPPING: 3,
  STREAMING_STOPPED: 4,
  STREAMING_STOPPED_FAILED: 5,
  SERVICE_ERROR: 17,
  RTMP_URL_ERROR: 18,
  STREAMING_CURRENT_ACTIVE: 19,
  RECORDING_STARTING: 20,
  RECORDING_STARTED: 21,
  RECORDING_STARTED_FAILED: 22,
  RECORDING_STOPPING: 23,
  RECORDING_STOPPED: 24,
  RECORDING_STOPPED_FAILED: 25,
  CONNECTION_DEFAULT: 100,
  CONNECTION_CONNECT: 101,
  CONNECTION_TIMEOUT: 102,
  CONNECTION_DISCONNECT: 103,
  STREAMING_REQUEST_URL: 104,
  ERROR_EVENT_INITIALIZE: 200,
  ERROR_EVENT_LIVESTARTING: 201,
  ERROR_EVENT_MEDIA_CONNECTION: 202,
  ERROR_EVENT_LIVE_STREAM_NEED_RETRY: 203,
  ERROR_EVENT_LIVE_STREAM_NEED_STOPPED: 204,
  ERROR_EVENT_MEDIA_DEVICE_ERROR: 205,
  ERROR_EVENT_DNS_SFU_FAILED: 206,
  ERROR_EVENT_LINK_LIVE: 207,
  ERROR_EVENT_ABTEST_START_FAIL: 208,
  ERROR_STATE_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE: -362,
  START_LIVE_SUCCEED: 500,
  JOIN_CHANNEL_SUCCEED: 501,
  STOP_LIVE_SUCCEED: 503,
  STREAMING_PURE_STARTED: 600,
  STREAMING_PURE_STOPED: 601,
  STREAMING_PURE_NEED_STOP: 602,
  STREAMING_PURE_ERROR: 603,
} as const;
export type StreamingState = (typeof StreamingState)[keyof typeof StreamingState];

/** The window's own view of a stream. `IGNORE` marks codes that must not change it. */
export const StreamingUiState = {
  STOPPED: 0,
  LOADING: 1,
  STARTED: 2,
  ERROR: 3,
  IGNORE: 4,
} as const;
export type StreamingUiState = (typeof StreamingUiState)[keyof typeof StreamingUiState];

export const StreamingStateUiMap: Readonly<Record<StreamingState, StreamingUiState>> = {
  [StreamingState.STREAMING_STARTING]: StreamingUiState.LOADING,
  [StreamingState.STREAMING_STARTED]: StreamingUiState.STARTED,
  [StreamingState.STREAMING_STARTED_FAILED]: StreamingUiState.ERROR,
  [StreamingState.STREAMING_STOPPING]: StreamingUiState.LOADING,
  [StreamingState.STREAMING_STOPPED]: StreamingUiState.STOPPED,
  [StreamingState.STREAMING_STOPPED_FAILED]: StreamingUiState.ERROR,
  [StreamingState.SERVICE_ERROR]: StreamingUiState.ERROR,
  [StreamingState.RTMP_URL_ERROR]: StreamingUiState.ERROR,
  [StreamingState.STREAMING_CURRENT_ACTIVE]: StreamingUiState.ERROR,
  [StreamingState.RECORDING_STARTING]: StreamingUiState.IGNORE,
  [StreamingState.RECORDING_STARTED]: StreamingUiState.IGNORE,
  [StreamingState.RECORDING_STARTED_FAILED]: StreamingUiState.IGNORE,
  [StreamingState.RECORDING_STOPPING]: StreamingUiState.IGNORE,
  [StreamingState.RECORDING_STOPPED]: StreamingUiState.IGNORE,
  [StreamingState.RECORDING_STOPPED_FAILED]: StreamingUiState.IGNORE,
  [StreamingState.CONNECTION_DEFAULT]: StreamingUiState.IGNORE,
  [StreamingState.CONNECTION_CONNECT]: StreamingUiState.STARTED,
  [StreamingState.CONNECTION_TIMEOUT]: StreamingUiState.IGNORE,
  [StreamingState.CONNECTION_DISCONNECT]: StreamingUiState.ERROR,
  [StreamingState.STREAMING_REQUEST_URL]: StreamingUiState.IGNORE,
  [StreamingState.ERROR_EVENT_INITIALIZE]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_LIVESTARTING]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_MEDIA_CONNECTION]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_LIVE_STREAM_NEED_RETRY]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_LIVE_STREAM_NEED_STOPPED]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_MEDIA_DEVICE_ERROR]: StreamingUiState.IGNORE,
  [StreamingState.ERROR_EVENT_DNS_SFU_FAILED]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_LINK_LIVE]: StreamingUiState.ERROR,
  [StreamingState.ERROR_EVENT_ABTEST_START_FAIL]: StreamingUiState.ERROR,
  [StreamingState.ERROR_STATE_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE]: StreamingUiState.IGNORE,
  [StreamingState.START_LIVE_SUCCEED]: StreamingUiState.IGNORE,
  [StreamingState.JOIN_CHANNEL_SUCCEED]: StreamingUiState.IGNORE,
  [StreamingState.STOP_LIVE_SUCCEED]: StreamingUiState.IGNORE,
  [StreamingState.STREAMING_PURE_STARTED]: StreamingUiState.IGNORE,
  [StreamingState.STREAMING_PURE_STOPED]: StreamingUiState.IGNORE,
  [StreamingState.STREAMING_PURE_NEED_STOP]: StreamingUiState.IGNORE,
  [StreamingState.STREAMING_PURE_ERROR]: StreamingUiState.IGNORE,
};

/** What a window calls a state, by the name of its code. */
export const StreamingStateLabel: Readonly<Partial<Record<keyof typeof StreamingState, string>>> = {
  STREAMING_STARTING: "开始中...",
  STREAMING_STARTED: "推流中",
  STREAMING_STARTED_FAILED: "推流失败",
  STREAMING_STOPPING: "正在结束",
  STREAMING_STOPPED: "推流结束",
  STREAMING_STOPPED_FAILED: "结束推流失败",
  RECORDING_STARTING: "开始录制",
  RECORDING_STARTED: "录制中",
  RECORDING_STARTED_FAILED: "录制失败",
  RECORDING_STOPPING: "正在结束录制",
  RECORDING_STOPPED: "录制结束",
  STREAMING_REQUEST_URL: "请求推流链接",
};

/** The window's view of a code; none for a code that is not in the table. */
export function uiStateOf(code: unknown): StreamingUiState | undefined {
  return isValueOf(StreamingState, code) ? StreamingStateUiMap[code] : undefined;
}

export function labelOfState(code: unknown): string | undefined {
  const name = nameOf(StreamingState, code);
  return name && StreamingStateLabel[name];
}

/** The one test for "the host is live", in windows with and without an engine. */
export function isLive(code: unknown): boolean {
  return uiStateOf(code) === StreamingUiState.STARTED;
}

/**
 * Also from the moment in which the room is open, and while a delayed stream runs down to its first picture:
 * only of such a one is that state told.
 */
export const isOnAirSoon = (code: unknown): boolean =>
  isLive(code) ||
  code === StreamingState.STREAMING_STARTING ||
  code === StreamingState.STREAMING_REQUEST_URL;

/** The recorder tells its states apart from the stream's: a host may do both, or one of them. */
export const isRecording = (code: unknown): boolean =>
  isSameString(code, StreamingState.RECORDING_STARTED);
