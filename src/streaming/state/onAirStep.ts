import { StopStreamReason } from "#common/stream.ts";
import { StreamingState, StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";
import type { HostWord } from "#platform/media/programme/running.ts";
import { BLOCKED } from "#streaming/sdk/pushState.ts";
import type { StreamStart } from "#streaming/state/startStream.ts";

/**
 * How a host gets on the air and off it, as plain rules: what happened goes in; the next state, words for him
 * and orders come out. Nothing else in the page starts, moves or stops his push. Whether he wants it and how it
 * stands is main's record, which outlives the page; each order rests on the word that he had given when it was due.
 */
export interface OnAirState {
  /** Counts what he has begun: what belongs to something earlier comes too late. */
  readonly press: number;
  /** What he has begun and is not over yet: his button waits for it. */
  readonly task: "start" | "leave" | undefined;
  /** What his push must have told before that is over. */
  readonly waitingStreamStatus: StreamingState | undefined;
  /** His live ends once the push has: a page before this one was told so. */
  readonly isEnding: boolean;
  /** What has followed on its start: he was told, by this page or one before it; and all else is done. */
  readonly begun: "no" | "told" | "done";
  /** With what it was started. */
  readonly start: StreamStart | undefined;
  /** The service has named another place since its stream was prepared. */
  readonly hasMoved: boolean;
  /** New tries within one start. */
  readonly retries: number;
  /** Other places that were looked for since pictures last flowed, because the line itself is open. */
  readonly startStreamErrorRetryNum: number;
}

export const idle: OnAirState = {
  press: 0,
  task: undefined,
  waitingStreamStatus: undefined,
  isEnding: false,
  begun: "no",
  start: undefined,
  hasMoved: false,
  retries: 0,
  startStreamErrorRetryNum: 0,
};

/** What main and the service have said. */
export interface OnAirNow {
  readonly word: HostWord;
  readonly isPushing: boolean;
  /** Viewers see no new pictures. */
  readonly isStill: boolean;
  /** They see them some seconds later. */
  readonly isDelayed: boolean;
  /** They have seen him since his last word, or will when the delay is over. */
  readonly hasBegun: boolean;
  /** The room stays open without pictures. */
  readonly isRoomOpen: boolean;
}

export type Happening =
  | { what: "pressed"; to: "start" | "leave" }
  /** It has come to nothing, or nothing more is to follow. */
  | { what: "dropped"; press: number }
  /** Everything is asked for and counted down. `patience`: how long he waits for the first picture. */
  | { what: "ready"; press: number; start: StreamStart; patience: number }
  /** He pauses or ends, or the service ends the live, or the machine can no more. */
  | { what: "left"; reason: StopStreamReason }
  /** By his push. `isKept`: an error that does not end it; `isBlocked`: by a firewall. */
  | { what: "told"; state: StreamingState; isKept?: boolean; isBlocked?: boolean }
  /** What was to be told did not come. `again`: such a live is tried so often, at last at its own address. */
  | { what: "late"; again?: { most: number; address: string } }
  /** This page, or its engine, has taken the place of a lost one. */
  | { what: "back"; after: "page" | "engine" }
  /** The service has been heard to say that the room is closed. */
  | { what: "closed" }
  /** The service wants the stream at another place. */
  | { what: "unitChanged" }
  /** Viewers have seen nothing new for some seconds more. */
  | { what: "still" }
  /** The line, after the push had suffered from it. */
  | { what: "examined"; isOpen: boolean }
  /** The lines of a guaranteed live do not fit together. */
  | { what: "torn" };

export type Order =
  | { do: "start"; start: StreamStart }
  /** The push that a lost page or engine had to do with goes on, or begins at last. */
  | { do: "resume"; word: number; after: "page" | "engine" }
  /** The service is asked for a place; where it is another one the push goes there. `anyway`: also to the same. */
  | { do: "move"; word: number; anyway: boolean }
  /** One stream without a second device takes its place. */
  | { do: "startPlain"; word: number }
  /** `isLast`: he has left or was taken off the air, and nothing begins by itself any more. */
  | { do: "stop"; reason: StopStreamReason; isLast?: true }
  /** The host has ended his live, and the page that asked for it was lost. */
  | { do: "endLive" }
  /** The service has ended it. */
  | { do: "leaveClosedRoom" }
  /** Viewers see him. */
  | { do: "afterStart" }
  | { do: "afterStop" }
  /** A start has failed for good, also at the device's own address where that was tried. */
  | { do: "reportFailure"; ofOwnAddress: boolean }
  | { do: "tellNetworkLost" }
  /** To the service: whether another place is tried. */
  | { do: "reportRetry"; goesOn: boolean };

export interface OnAirStep {
  readonly state: OnAirState;
  readonly tell: readonly { kind: "success" | "error"; text: string; seconds?: number }[];
  readonly orders: readonly Order[];
  /** Milliseconds until "late"; absent: as before. */
  readonly wait?: number;
}

const STOPS_WITHIN = 40_000;
/** A try that is not the first. */
const STARTS_AGAIN_WITHIN = 10_000;
const MOST_PLACES = 3;
const { STREAMING_STARTED, STREAMING_STOPPED } = StreamingState;
const FAULT = StopStreamReason.OVLIVE_STOP_STREAM_REASON_VYLN_ERROR;
const LATE = StopStreamReason.OVLIVE_STOP_STREAM_REASON_EXTERNAL_ERROR;
const NORMAL = StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL;

export function onAirStep(state: OnAirState, happening: Happening, now: OnAirNow): OnAirStep {
  const { word, isPushing } = now;
  const isWanted = word.live !== undefined;
  const stay = (...orders: Order[]): OnAirStep => ({ state, tell: [], orders });

  switch (happening.what) {
    case "pressed":
      if (state.task) return stay();
      return {
        state: { ...state, press: state.press + 1, task: happening.to, hasMoved: false },
        tell: [],
        orders: [],
      };

    case "dropped": {
      if (happening.press !== state.press) return stay();
      // the room is open, and nobody comes
      const isEmpty = state.task === "start" && isWanted && !isPushing;
      return {
        state: { ...state, task: undefined },
        tell: [],
        orders: isEmpty ? [{ do: "stop", reason: NORMAL }] : [],
      };
    }

    case "ready": {
      const { press, patience } = happening;
      if (press !== state.press) return stay();
      const start = state.hasMoved
        ? { ...happening.start, pushAddress: undefined }
        : happening.start;
      return {
        state: { ...idle, press, task: "start", waitingStreamStatus: STREAMING_STARTED, start },
        tell: [],
        orders: [{ do: "start", start }],
        wait: patience,
      };
    }

    case "left": {
      const isThere = isWanted || isPushing;
      const stop: Order = { do: "stop", reason: happening.reason, isLast: true };
      if (!isThere && state.waitingStreamStatus === STREAMING_STOPPED) return stay(stop);
      return {
        state: {
          ...idle,
          press: state.press + 1,
          isEnding: state.isEnding,
          ...(isThere && { task: "leave", waitingStreamStatus: STREAMING_STOPPED }),
        },
        tell: [],
        orders: isThere ? [stop] : [stop, { do: "afterStop" }],
        ...(isThere && { wait: STOPS_WITHIN }),
      };
    }

    case "told":
      return told(state, happening, now);

    case "late":
      return late(state, happening);

    case "back":
      // his push has ended while nobody here could hear it
      if (state.waitingStreamStatus === STREAMING_STOPPED && !isWanted && !isPushing)
        return told(state, { what: "told", state: STREAMING_STOPPED }, now);
      // a start that is under way in this page comes to its push by itself, and an end to the live's
      if (!isWanted || (state.task === "start" && !isPushing)) return stay();
      if (word.isEnding && happening.after === "engine") return stay();
      if (word.isEnding)
        return { state: { ...state, isEnding: true }, tell: [], orders: [{ do: "endLive" }] };
      return {
        state: {
          ...state,
          waitingStreamStatus: STREAMING_STARTED,
          begun: now.hasBegun ? "told" : "no",
        },
        tell: [],
        orders: [{ do: "resume", word: word.number, after: happening.after }],
      };

    case "closed":
      return isWanted && state.waitingStreamStatus !== STREAMING_STOPPED
        ? stay({ do: "leaveClosedRoom" })
        : stay();

    case "unitChanged":
      if (isWanted && isPushing) return stay({ do: "move", word: word.number, anyway: true });
      return { state: { ...state, hasMoved: true }, tell: [], orders: [] };

    case "still":
      return isWanted && now.isStill
        ? stay({ do: "move", word: word.number, anyway: false })
        : stay();

    case "examined": {
      if (!isWanted || !now.isStill) return stay(); // the pictures flow again, or he has left
      const startStreamErrorRetryNum = state.startStreamErrorRetryNum + Number(happening.isOpen);
      const goesOn = happening.isOpen && startStreamErrorRetryNum <= MOST_PLACES;
      const next: Order = goesOn
        ? { do: "move", word: word.number, anyway: false }
        : { do: "tellNetworkLost" };
      return {
        state: { ...state, startStreamErrorRetryNum },
        tell: [],
        orders: [next, { do: "reportRetry", goesOn }],
      };
    }

    case "torn":
      break;
  }
  return isWanted && isPushing ? stay({ do: "startPlain", word: word.number }) : stay();
}

const START = "开始推流";
const blocked = { kind: "error", text: BLOCKED, seconds: 10 } as const;
const success = (label: string) => ({ kind: "success", text: `${label}成功` }) as const;
const failure = (label: string) => ({ kind: "error", text: `${label}失败，请稍后重试` }) as const;
const done = { task: undefined, waitingStreamStatus: undefined, isEnding: false } as const;

function told(
  state: OnAirState,
  { state: push, isKept = false, isBlocked = false }: Extract<Happening, { what: "told" }>,
  { isDelayed, isRoomOpen }: OnAirNow,
): OnAirStep {
  const { waitingStreamStatus: awaited } = state;
  const end = isRoomOpen && !state.isEnding ? "暂停直播" : "结束推流";

  const isSeen = push === STREAMING_STARTED;
  // while a delay is counted down the host may go on: viewers see him when it is over
  const isBegun = isSeen || (push === StreamingState.STREAMING_REQUEST_URL && isDelayed);
  if (awaited === STREAMING_STARTED && isBegun)
    return {
      state: { ...state, task: undefined, begun: "done", ...(isSeen && done) },
      tell: state.begun === "no" ? [success(START)] : [],
      orders: state.begun === "done" ? [] : [{ do: "afterStart" }],
    };

  if (push === awaited)
    return {
      state: { ...state, ...done },
      tell: isDelayed ? [] : [success(end)],
      orders: [{ do: "afterStop" }],
    };

  if (push === StreamingState.CONNECTION_CONNECT)
    return { state: { ...state, startStreamErrorRetryNum: 0 }, tell: [], orders: [] };

  if (StreamingStateUiMap[push] !== StreamingUiState.ERROR || isKept)
    return { state, tell: [], orders: [] };
  const label = awaited === STREAMING_STARTED ? START : end;
  return {
    state: { ...state, ...done },
    tell: awaited === undefined ? [] : [isBlocked ? blocked : failure(label)],
    orders: [{ do: "stop", reason: FAULT }],
  };
}

function late(state: OnAirState, { again }: Extract<Happening, { what: "late" }>): OnAirStep {
  const { waitingStreamStatus: awaited, start } = state;
  if (awaited === STREAMING_STOPPED)
    return { state: { ...state, ...done }, tell: [failure("结束推流")], orders: [] };
  if (awaited !== STREAMING_STARTED) return { state, tell: [], orders: [] };

  const retries = state.retries + 1;
  if (again && start && retries <= again.most) {
    // a push that did not arrive asks for its place anew, and goes to the device's own address at last
    const streamUrl = retries === again.most ? again.address : "";
    const next: StreamStart = {
      ...start,
      streamUrl,
      useSelfRtmp: streamUrl !== "",
      pushAddress: undefined,
      resetStartStreamFlag: true,
      isNew: true,
    };
    return {
      state: { ...state, retries },
      tell: [],
      orders: [{ do: "start", start: next }],
      wait: STARTS_AGAIN_WITHIN,
    };
  }
  return {
    state: { ...state, ...done },
    tell: [failure(START)],
    orders: [
      { do: "stop", reason: LATE },
      { do: "reportFailure", ofOwnAddress: again !== undefined },
    ],
  };
}
