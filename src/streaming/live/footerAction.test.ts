import { expect, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { StreamingState } from "#common/streamState.ts";
import { footerAction } from "#streaming/live/footerAction.ts";

const live = {
  roomStatus: LiveRoomStatus.LIVING,
  hasLive: true,
  hasLiveList: true,
  streamingStatus: StreamingState.STREAMING_STOPPED,
  isReturning: false,
  delaySeconds: 0,
};
const { STREAMING_STARTED, STREAMING_STARTING, STREAMING_REQUEST_URL, SERVICE_ERROR } =
  StreamingState;

test.each([
  [
    "no live yet",
    { hasLive: false, roomStatus: undefined },
    { kind: "choose", text: "选择场次", disabled: false },
  ],
  [
    "never had one",
    { hasLive: false, roomStatus: undefined, hasLiveList: false },
    { kind: "choose", text: "创建场次", disabled: false },
  ],
  [
    "ended",
    { roomStatus: LiveRoomStatus.END },
    { kind: "choose", text: "选择场次", disabled: true },
  ],
  ["ready", { roomStatus: LiveRoomStatus.READY }, { kind: "start" }],
  ["on air", { streamingStatus: STREAMING_STARTED }, { kind: "stop" }],
  ["paused", {}, { kind: "continue" }],
  ["lost", { streamingStatus: SERVICE_ERROR }, { kind: "continue" }],
  ["starting", { streamingStatus: STREAMING_STARTING }, { kind: "none" }],
  [
    "closed while he was away",
    { roomStatus: LiveRoomStatus.END, isReturning: true },
    { kind: "stop" },
  ],
  ["brought back", { streamingStatus: STREAMING_STARTING, isReturning: true }, { kind: "stop" }],
  [
    "delayed, still counting",
    { streamingStatus: STREAMING_REQUEST_URL, delaySeconds: 4 },
    { kind: "countdown", seconds: 4 },
  ],
  [
    "delayed, counted down",
    { streamingStatus: STREAMING_REQUEST_URL, delaySeconds: 0 },
    { kind: "stop" },
  ],
] as const)("the button when the live is %s", (_, change, action) => {
  expect(footerAction({ ...live, ...change })).toEqual(action);
});
