/*
 * Turns an error text from the engine into a message for the host and, where the table gives a
 * code, into the end of a call of two. The text is parsed as JSON and its error code looked up; a
 * code that is not in the table is logged and otherwise ignored.
 */
import { LinkMicErrorCode } from "#common/linkmic.ts";
import { RtcErrorCode } from "#common/stream.ts";
import { textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { hangupSingleLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

interface Trouble {
  /**
   * Gets the engine's own message; the timeouts and device errors leave it out.
   */
  readonly text: (message: string) => string;
  /** With which code a call of two ends. */
  readonly code?: HangupCode;
}

/**
 * Entries without a code leave the call running: refusing a further caller or losing the playback
 * device does not end it.
 */
const troubles: Readonly<Record<number, Trouble>> = {
  [LinkMicErrorCode.REMOTE_FIRST_AUDIO_FRAME_TIMEOUT]: {
    text: () => "连麦音频连接超时，请重试",
    code: HangupCode.E_HANGUP_CODE_FIRST_FRAME_TIMEOUT,
  },
  [LinkMicErrorCode.REMOTE_FIRST_VIDEO_FRAME_TIMEOUT]: {
    text: () => "连麦视频连接超时，请重试",
    code: HangupCode.E_HANGUP_CODE_FIRST_FRAME_TIMEOUT,
  },
  [LinkMicErrorCode.INVITE_REMOTE_FAILED]: {
    text: (message) => `邀请失败，请重试：${message}`,
    code: HangupCode.E_HANGUP_CODE_MAKE_CALL_ERROR,
  },
  [LinkMicErrorCode.ANSWER_REMOTE_FAILED]: {
    text: (message) => `应答失败，请重试：${message}`,
    code: HangupCode.E_HANGUP_CODE_ANSWER_CALL_ERROR,
  },
  [LinkMicErrorCode.LINKING_NEW_CALL]: {
    text: (message) => `正在连麦中，自动拒绝${message}连麦请求`,
  },
  [RtcErrorCode.ERROR_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE]: {
    text: () => "没有检测到音频播放设备，请检查音频播放设备是否连接正常",
  },
  [RtcErrorCode.ERROR_AUDIO_DEVICE_RUNNING_PLAYOUT_DEVICE]: {
    text: () => "出现音频设备播放错误，请检查音频播放设备是否连接正常",
  },
};

/** What the engine could not do for a call. */
export function handleLinkmicError(text: string): void {
  rendererLogger.info("[Linkmic]LinkMicSetErrorCallback", text);
  const { errorCode, errorMsg, userId } = (safeJsonParse(text) ?? {}) as {
    errorCode?: number;
    errorMsg?: string;
    userId?: string;
  };
  // Text that cannot be parsed has no error code and is looked up as 0.
  const trouble = troubles[errorCode ?? 0];
  if (!trouble) return;
  toast.error(trouble.text(textOf(errorMsg)));
  if (errorCode === LinkMicErrorCode.INVITE_REMOTE_FAILED && userId)
    rootStore().linkmic.onUserLeftById(userId);
  // Compared with undefined, so that a code of 0 would count too. A failed invitation both clears
  // the invited user's seat and comes here.
  if (trouble.code !== undefined) hangupSingleLinkmic(trouble.code);
}
