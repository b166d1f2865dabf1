import { LiveRoomStatus } from "#common/live.ts";
import { StreamingState, StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";

/** What the footer's one big button offers, by the live and its stream. */
export type FooterAction =
  | { kind: "choose"; text: string; disabled: boolean }
  | { kind: "start" }
  | { kind: "countdown"; seconds: number }
  | { kind: "stop" }
  | { kind: "continue" }
  /** On its way from one to the next. */
  | { kind: "none" };

export function footerAction(state: {
  roomStatus: LiveRoomStatus | undefined;
  hasLive: boolean;
  hasLiveList: boolean;
  streamingStatus: StreamingState;
  /** He wants to be on the air, and no press of his is under way: a lost page's successor is bringing him back. */
  isReturning: boolean;
  /** Until viewers get the first picture of a delayed stream. */
  delaySeconds: number;
}): FooterAction {
  const { roomStatus, hasLive, hasLiveList, streamingStatus, isReturning, delaySeconds } = state;
  const hasEnded = roomStatus === LiveRoomStatus.END;
  // who is on the air can leave it, whatever has become of the room
  if (!isReturning && (!hasLive || hasEnded))
    return { kind: "choose", text: hasLiveList ? "选择场次" : "创建场次", disabled: hasEnded };
  if (!isReturning && roomStatus === LiveRoomStatus.READY) return { kind: "start" };
  const face = StreamingStateUiMap[streamingStatus];
  const isOn =
    isReturning ||
    face === StreamingUiState.STARTED ||
    streamingStatus === StreamingState.STREAMING_REQUEST_URL; // told of a delayed one alone
  if (isOn && delaySeconds > 0) return { kind: "countdown", seconds: delaySeconds };
  if (isOn) return { kind: "stop" };
  const isOff = face === StreamingUiState.ERROR || face === StreamingUiState.STOPPED;
  return { kind: isOff ? "continue" : "none" };
}
