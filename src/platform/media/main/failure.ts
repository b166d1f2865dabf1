import { PureStreamStopReason, RtcErrorCode } from "#common/stream.ts";

/** Why an output ended, in the vocabulary of the stream states. */
export interface Failure {
  readonly code: RtcErrorCode;
  /** ffmpeg's own words, without its target: that may hold the stream's key. */
  readonly text: string;
  /** Trying again cannot help. */
  readonly final: boolean;
}

const kinds: readonly [pattern: RegExp, code: RtcErrorCode, final: boolean][] = [
  [/no space left|disk quota/i, RtcErrorCode.ERROR_ALLOC_MEM, true],
  [/permission denied|read-only file system/i, RtcErrorCode.ERROR_PARAMS_ERROR, true],
  [/protocol not found|invalid argument.*rtmp/i, RtcErrorCode.ERROR_PARAMS_ERROR, true],
  [/unauthorized|denied|rejected/i, RtcErrorCode.ERROR_QVRT_AUTH_FAIL, true],
  [
    /timed out|unreachable|no route|not known|temporary failure|network is down|cannot assign/i,
    RtcErrorCode.ERROR_QVRT_NO_NETWORK,
    false,
  ],
  // who is taken for publishing already, with a connection that has died, is refused for a while
  [
    /refused|reset|abort|broken pipe|input\/output error|end of file|^\[(?:rtmp|tcp|tls)/i,
    RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE,
    false,
  ],
];

/** What callers are told of it beside a stream state. */
export function describeFailure({ code, text }: Failure): string {
  const isNetwork =
    code === RtcErrorCode.ERROR_QVRT_NO_NETWORK ||
    code === RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE;
  const { STOP_REASON_NETWORK, STOP_REASON_ERROR } = PureStreamStopReason;
  return JSON.stringify({
    errorcode: code,
    errorMessage: text,
    stop_reason: isNetwork ? STOP_REASON_NETWORK : STOP_REASON_ERROR,
  });
}

/** From what ffmpeg wrote last; the hidden texts are left out of it. */
export function failureOf(log: string, hidden: readonly string[]): Failure {
  const lines = log
    .split(/[\r\n]+/)
    .map((line) => hidden.reduce((text, one) => text.replaceAll(one, "its target"), line).trim())
    .filter((line) => line !== "" && line !== "Conversion failed!"); // the line before says why
  for (const [pattern, code, final] of kinds) {
    const line = lines.findLast((text) => pattern.test(text));
    if (line) return { code, text: line, final };
  }
  return { code: RtcErrorCode.ERROR_QVRT_FAIL, text: lines.at(-1) ?? "ended", final: false };
}
