import { RtcErrorCode } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";

/** What an error of the push means for a host on the air: told how, and does the push go on? */
export type ErrorNotice =
  | { kind: "network"; text: string }
  | { kind: "toast"; text: string }
  | { kind: "dialog"; text: string };

export const BROKEN = "网络错误，推流已中断，请检查网络后重试";

export const errorNotices: Partial<Record<number, readonly ErrorNotice[]>> = {
  [RtcErrorCode.ERROR_JOINCHANNEL_TIMEOUT]: [
    { kind: "network", text: "开播超时，请检查网络后重试" },
  ],
  [RtcErrorCode.ERROR_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE]: [
    { kind: "toast", text: "没有检测到音频播放设备，请检查后重新连麦" },
  ],
  [RtcErrorCode.ERROR_AUDIO_DEVICE_RUNNING_PLAYOUT_DEVICE]: [
    { kind: "toast", text: "出现音频设备播放错误，已尝试重启播放器" },
  ],
  [RtcErrorCode.ERROR_NO_AUDIO_SEND]: [{ kind: "toast", text: "超过一分钟没有检测到音频数据发送" }],
  [RtcErrorCode.ERROR_NO_VIDEO_SEND]: [
    { kind: "toast", text: "超过一分钟没有检测到视频数据发送" },
    { kind: "network", text: BROKEN },
  ],
  [RtcErrorCode.ERROR_MEDIA_CONNECT_PUB_FAIL]: [
    { kind: "toast", text: "连麦失败，请检查网络后重试" },
  ],
  [RtcErrorCode.ERROR_MEDIA_CONNECT_SUB_FAIL]: [
    { kind: "toast", text: "连麦失败，请检查网络后重试" },
  ],
  [RtcErrorCode.ERROR_DROP_BY_MOBILITY]: [
    { kind: "dialog", text: "当前设备已被其他设备顶流，请确认其他设备的推流状态" },
  ],
};

interface StateNotice {
  kind: "success" | "error" | "network";
  text: string;
}

/** What each state says by itself. */
const stateNotices: Partial<Record<StreamingState, StateNotice>> = {
  [StreamingState.STREAMING_CURRENT_ACTIVE]: {
    kind: "error",
    text: "已经在推流中，请勿重复操作",
  },
  [StreamingState.CONNECTION_CONNECT]: { kind: "success", text: "网络自动重连成功" },
  [StreamingState.ERROR_EVENT_LIVE_STREAM_NEED_RETRY]: { kind: "network", text: BROKEN },
  [StreamingState.CONNECTION_DISCONNECT]: { kind: "network", text: BROKEN },
};

/** An interruption that has its cause on this machine: no line need be examined, and he reads it while it lasts. */
const ownFault = new Map<StreamingState, StateNotice | undefined>([
  [StreamingState.CONNECTION_DISCONNECT, undefined],
  [StreamingState.CONNECTION_CONNECT, { kind: "success", text: "推流已自动恢复" }],
]);

export const noticeOf = (state: StreamingState, isOwnFault: boolean): StateNotice | undefined =>
  isOwnFault && ownFault.has(state) ? ownFault.get(state) : stateNotices[state];

/** Something beside the push has failed. */
const HARMLESS: readonly number[] = [
  RtcErrorCode.ERROR_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE,
  RtcErrorCode.ERROR_AUDIO_DEVICE_RUNNING_PLAYOUT_DEVICE,
  RtcErrorCode.ERROR_MEDIA_CONNECT_PUB_FAIL,
  RtcErrorCode.ERROR_MEDIA_CONNECT_SUB_FAIL,
  RtcErrorCode.ERROR_NO_AUDIO_SEND,
];

/** The way to the service stumbles; a running stream outlives that. */
const CHANNEL: readonly number[] = [
  RtcErrorCode.ERROR_QVRT_FAIL,
  RtcErrorCode.ERROR_QVRT_AUTH_FAIL,
  RtcErrorCode.ERROR_QVRT_SIGN_ERROR,
  RtcErrorCode.ERROR_QVRT_MSG_TIME_LIMIT_EXCEEDED,
  RtcErrorCode.ERROR_QVRT_PARAM_ILLEGAL,
  RtcErrorCode.ERROR_QVRT_QUEUE_FULL,
  RtcErrorCode.ERROR_QVRT_TOO_LARGE,
  RtcErrorCode.ERROR_QVRT_NO_NETWORK,
  RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE,
  RtcErrorCode.ERROR_QVRT_MSG_TIMEOUT,
  RtcErrorCode.ERROR_PARAMS_ERROR,
  RtcErrorCode.ERROR_STATUS_ERROR,
  RtcErrorCode.ERROR_MEDIA_CONNECT_SFU_FAIL,
];

/** Link-mic is lost with these, the push is not. */
export const endsLinkmic = (code: number | undefined): boolean =>
  code === RtcErrorCode.ERROR_MEDIA_CONNECT_PUB_FAIL ||
  code === RtcErrorCode.ERROR_MEDIA_CONNECT_SUB_FAIL;

/** An error state without details always ends the push. */
export function keepsPushing(
  state: StreamingState,
  previous: StreamingState,
  details: { errorcode?: number | undefined } | undefined,
): boolean {
  if (!details) return false;
  if (state === StreamingState.ERROR_EVENT_LINK_LIVE) return true;
  const { errorcode } = details;
  if (errorcode === undefined) return false;
  return (
    HARMLESS.includes(errorcode) ||
    (CHANNEL.includes(errorcode) && previous === StreamingState.STREAMING_STARTED)
  );
}
