import { RtcErrorCode } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import type { Failure } from "#platform/media/main/failure.ts";

/**
 * The states of a push as plain rules: what happened goes in; the next state, what callers are told
 * and what is to be done come out. A short interruption is mended without a word. One that viewers
 * notice is told once, whatever its cause; a lost connection is tried again for as long as the push is
 * wanted; and that the pictures flow again is told too.
 */
export interface PushState {
  readonly phase: "stopped" | "starting" | "live" | "interrupted" | "stopping";
  /** When the phase began, in milliseconds. */
  readonly since: number;
  /** Callers know that viewers see no new pictures. */
  readonly told: boolean;
  readonly failure?: Failure;
  /** Since when viewers have had nothing because a connection was lost. */
  readonly lostAt?: number;
}

export type PushHappening =
  /** "flowing": pictures leave again. */
  | { what: "start" | "connected" | "flowing" | "stop" | "ended" }
  /** No picture has left for so long that viewers notice, though the line may be free. */
  | { what: "still"; isLineFree?: boolean }
  | { what: "lost"; failure: Failure };

export interface PushStep {
  readonly state: PushState;
  readonly tell: readonly PushReport[];
  /** Milliseconds until the next connection. */
  readonly connectIn?: number;
  readonly end?: true;
}

export interface PushReport {
  readonly state: StreamingState;
  readonly failure?: Failure;
}

export const stopped: PushState = { phase: "stopped", since: 0, told: false };

/**
 * How long a first connection is tried, as long as a host waits for his start: a receiver that holds his last one
 * for alive lets it go some 10 to 20 seconds after its death.
 */
const START_PATIENCE = 25_000;
const PAUSE = 500;
/** A receiver that goes on refusing is asked more and more seldom after the first time, until that pause is reached. */
const PATIENT_AFTER = 10_000;
const LONGEST_PAUSE = 3000;
const GROWING = 20_000;

/** `chance`: from 0 to 1, another one each time. */
export function pushStep(
  state: PushState,
  happening: PushHappening,
  now: number,
  chance = Math.random(),
): PushStep {
  const stay = (...tell: PushReport[]): PushStep => ({ state, tell });
  const { phase } = state;
  const enter = (next: PushState["phase"]) => ({ phase: next, since: now, told: false });

  if (happening.what === "start") {
    // also from a page that comes back: it hears how the push is doing
    if (state.told) return stay(disconnected(state));
    if (phase === "live" || phase === "interrupted")
      return stay({ state: StreamingState.STREAMING_STARTED });
    const { STREAMING_STARTING, STREAMING_REQUEST_URL } = StreamingState;
    const tell = [{ state: STREAMING_STARTING }, { state: STREAMING_REQUEST_URL }];
    return phase === "starting" ? stay(...tell) : { state: enter("starting"), tell, connectIn: 0 };
  }

  const started = { state: StreamingState.STREAMING_STARTED };
  if (happening.what === "connected") {
    if (phase === "starting") return { state: enter("live"), tell: [started] };
    if (phase !== "interrupted") return stay();
    return { state: { ...state, phase: "live", since: now }, tell: [] };
  }

  if (happening.what === "lost") {
    const { failure } = happening;
    const { lostAt = phase === "starting" ? state.since : now } = state;
    const pause = pauseAfter(failure, now - lostAt, chance);
    if (phase === "live")
      return {
        state: { phase: "interrupted", since: now, told: state.told, failure, lostAt },
        tell: [],
        connectIn: pause > PAUSE ? pause : 0,
      };
    if (phase === "interrupted")
      return { state: { ...state, failure }, tell: [], connectIn: pause };
    if (phase !== "starting") return stay();
    if (!failure.final && now - state.since < START_PATIENCE)
      return { state, tell: [], connectIn: pause };
    const isAddress = failure.code === RtcErrorCode.ERROR_PARAMS_ERROR;
    const { RTMP_URL_ERROR, STREAMING_STARTED_FAILED } = StreamingState;
    return {
      state: enter("stopped"),
      tell: [{ state: isAddress ? RTMP_URL_ERROR : STREAMING_STARTED_FAILED, failure }],
    };
  }

  if (happening.what === "still") {
    if ((phase !== "live" && phase !== "interrupted") || state.told) return stay();
    const failure = state.failure ?? (happening.isLineFree ? ownCause : unknownCause);
    return {
      state: { ...state, told: true, failure },
      tell: [disconnected({ ...state, failure })],
    };
  }

  if (happening.what === "flowing") {
    if (phase !== "live") return stay();
    if (!state.told) return { state: enter("live"), tell: [] }; // the next standstill has another cause
    // what is over is named too: a page may have come after the interruption
    const { failure = unknownCause } = state;
    // "started" follows: callers look for it when the next interruption comes
    const tell = [{ state: StreamingState.CONNECTION_CONNECT, failure }, started];
    return { state: enter("live"), tell };
  }

  if (happening.what === "stop") {
    const stopping = { state: StreamingState.STREAMING_STOPPING };
    if (phase === "stopping") return stay(stopping);
    return { state: enter("stopping"), tell: [stopping], end: true };
  }

  return phase === "stopping"
    ? { state: enter("stopped"), tell: [{ state: StreamingState.STREAMING_STOPPED }] }
    : stay();
}

/** One that comes back is not to be run over by all hosts at once; a line that was lost is another matter. */
function pauseAfter({ code }: Failure, tried: number, chance: number): number {
  if (code !== RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE || tried < PATIENT_AFTER) return PAUSE;
  const grown = Math.min(1, (tried - PATIENT_AFTER) / GROWING);
  const longest = PAUSE + grown * (LONGEST_PAUSE - PAUSE);
  return Math.max(PAUSE, longest * (0.5 + chance / 2));
}

/** Without a cause callers would take the push for ended. */
const unknownCause: Failure = {
  code: RtcErrorCode.ERROR_QVRT_NO_NETWORK,
  text: "no picture leaves",
  final: false,
};

const ownCause: Failure = {
  code: RtcErrorCode.ERROR_QVRT_FAIL,
  text: "no picture leaves, though the line is free",
  final: false,
};

const disconnected = ({ failure = unknownCause }: PushState): PushReport => ({
  state: StreamingState.CONNECTION_DISCONNECT,
  failure,
});
