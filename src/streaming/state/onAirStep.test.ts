/*
 * Plays out a host's way on and off the air against `onAirStep`, with no timers, engine or
 * service. Snapshots of what main would say are paired with happenings, and `run` feeds such a
 * list through the rules, handing the state from one step to the next. A table of rows then
 * compares the orders and words that came out, and the task still open at the end. The two last
 * tests call the rules directly, because they look inside a start order, where `run` keeps only
 * its name.
 */
import { expect, test } from "vitest";

import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import {
  type Happening,
  idle,
  type OnAirNow,
  type OnAirState,
  onAirStep,
} from "#streaming/state/onAirStep.ts";

const { STREAMING_STARTED, STREAMING_STOPPED, STREAMING_STARTED_FAILED } = StreamingState;
const reason = StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL;
/**
 * `pushAddress` is the field to watch: a new try and a changed place both set it to undefined, so
 * that the place is asked for anew.
 */
const start = { word: 1, pushAddress: "rtmp://service/live" };
/**
 * With `most` at 3, "late" may come three times and still give a new start. The fourth makes
 * `retries` 4, which is over the limit, and the start fails for good.
 */
const own = { most: 3, address: "rtmp://own/live" };

/**
 * No `live` in the word means that he does not want to be on the air. The open room decides the
 * wording at a stop: "暂停直播" here, where a closed one would give "结束推流".
 */
const off: OnAirNow = {
  word: { number: 0 },
  isPushing: false,
  isStill: false,
  isDelayed: false,
  hasBegun: false,
  isRoomOpen: true,
};
/**
 * The time of "3, 2, 1": a live is named, so he is wanted, but nothing is pushed yet. Several
 * rules turn on just this difference from `onAir`.
 */
const wanted = { ...off, word: { number: 1, live: "7" } };
const onAir = { ...wanted, isPushing: true };
/**
 * Only with a delay does STREAMING_REQUEST_URL count as a start that has succeeded.
 */
const delayed = { ...onAir, isDelayed: true };
const still = { ...onAir, isStill: true };
/**
 * Neither wanted nor pushing, as main has it once a stop is through. The higher word number stands
 * for his newer word.
 */
const left = { ...off, word: { number: 2 } };

/**
 * The snapshot comes first here, while `onAirStep` takes it last.
 */
type Entry = readonly [now: OnAirNow, happening: Happening];
const pressed = (now: OnAirNow, to: "start" | "leave"): Entry => [now, { what: "pressed", to }];
/**
 * Press 1 fits only while the state has counted one press since `idle`. After a "left", which
 * counts one more, the same entry is too late and changes nothing. The `patience` comes back as
 * `wait`, which `run` does not look at.
 */
const ready: Entry = [wanted, { what: "ready", press: 1, start, patience: 9 }];
const told = (now: OnAirNow, state: StreamingState, isKept = false): Entry => [
  now,
  { what: "told", state, isKept },
];
/**
 * He is still pushing at this moment, so the rules order a stop and wait for STREAMING_STOPPED.
 * "afterStop" follows only when that is told.
 */
const pause: Entry = [onAir, { what: "left", reason }];
/**
 * The snapshots move on with the happenings, from `off` through `wanted` to `onAir`, since orders
 * have no effect on them here.
 */
const started: readonly Entry[] = [pressed(off, "start"), ready, told(onAir, STREAMING_STARTED)];

function run(entries: readonly Entry[]) {
  let state: OnAirState = idle;
  const said: string[] = [];
  for (const [now, happening] of entries) {
    // Nothing carries the orders out, so each entry has to bring the snapshot that would hold by
    // then. A wait that runs out has to be written as a "late" entry of its own.
    const step = onAirStep(state, happening, now);
    state = step.state;
    // Within one step the orders go before the words, whatever the page does first. That is why a
    // row expects "afterStart" ahead of "开始推流成功".
    said.push(...step.orders.map((order) => order.do), ...step.tell.map(({ text }) => text));
  }
  return { said, task: state.task };
}

/** Each row: what happens while main says what; what follows from it, and what his button waits for then. */
test.each<[string, readonly Entry[], string[], ("start" | "leave")?]>([
  ["a start until viewers see him", started, ["start", "afterStart", "开始推流成功"]],
  [
    "a pause",
    [...started, pressed(onAir, "leave"), pause, told(left, STREAMING_STOPPED)],
    ["start", "afterStart", "开始推流成功", "stop", "afterStop", "暂停直播成功"],
  ],
  [
    "a second press while the first is carried out",
    [pressed(off, "start"), pressed(off, "leave")],
    [],
    "start",
  ],
  [
    "a start that the service refuses before the room is open",
    [pressed(off, "start"), [off, { what: "dropped", press: 1 }]],
    [],
  ],
  [
    "one that ends after it: nobody is left in an open room for the program to guard",
    [pressed(off, "start"), [wanted, { what: "dropped", press: 1 }]],
    ["stop"],
  ],
  [
    "the service ends the live in 3, 2, 1: what was counted down comes too late",
    [
      pressed(off, "start"),
      [wanted, { what: "left", reason }],
      told(left, STREAMING_STOPPED),
      ready,
      [left, { what: "dropped", press: 1 }],
    ],
    ["stop", "afterStop", "暂停直播成功"],
  ],
  [
    "he leaves while nothing is pushed yet: that is stopped, too",
    [[wanted, { what: "left", reason }]],
    ["stop"],
    "leave",
  ],
  [
    "another unit leaves the push alone until the service has named its place",
    [[onAir, { what: "unitChanged" }]],
    ["move"],
  ],
  [
    "another unit while he is asked whether he pauses, and then does",
    [pressed(onAir, "leave"), [onAir, { what: "unitChanged" }], pause],
    ["move", "stop"],
    "leave",
  ],
  ["another unit after he has paused", [[left, { what: "unitChanged" }]], []],
  [
    "a page that comes back on the air: nothing has begun",
    [
      [
        { ...onAir, hasBegun: true },
        { what: "back", after: "page" },
      ],
      told(onAir, STREAMING_STARTED),
    ],
    ["resume", "afterStart"],
  ],
  [
    "one that died in 3, 2, 1: now it has",
    [[wanted, { what: "back", after: "page" }], told(onAir, STREAMING_STARTED)],
    ["resume", "afterStart", "开始推流成功"],
  ],
  [
    "one that died while a delay was counted down",
    [
      [
        { ...delayed, hasBegun: true },
        { what: "back", after: "page" },
      ],
      told(delayed, StreamingState.STREAMING_REQUEST_URL),
      told(delayed, STREAMING_STARTED),
    ],
    ["resume", "afterStart"],
  ],
  [
    "a page that comes back after he has ended his live: that goes on, and not his stream",
    [
      [
        { ...onAir, word: { ...onAir.word, isEnding: true } },
        { what: "back", after: "page" },
      ],
      pause,
      told(left, STREAMING_STOPPED),
    ],
    ["endLive", "stop", "afterStop", "结束推流成功"],
  ],
  [
    "an engine that is lost while he ends his live",
    [
      pressed(onAir, "leave"),
      [
        { ...onAir, word: { ...onAir.word, isEnding: true } },
        { what: "back", after: "engine" },
      ],
    ],
    [],
    "leave",
  ],
  [
    "a room that was closed while no page could hear it, and once more when he is leaving it",
    [[onAir, { what: "closed" }], pause, [onAir, { what: "closed" }]],
    ["leaveClosedRoom", "stop"],
    "leave",
  ],
  [
    "a page that died in 3, 2, 1, and then he pauses",
    [
      [wanted, { what: "back", after: "page" }],
      pressed(wanted, "leave"),
      [wanted, { what: "left", reason }],
    ],
    ["resume", "stop"],
    "leave",
  ],
  [
    "an engine that is lost while he pauses",
    [pressed(onAir, "leave"), pause, [left, { what: "back", after: "engine" }]],
    ["stop", "afterStop", "暂停直播成功"],
  ],
  ["a page that comes back to a paused live", [[left, { what: "back", after: "page" }]], []],
  [
    "an engine that is lost in 3, 2, 1 does not shorten it",
    [pressed(off, "start"), [wanted, { what: "back", after: "engine" }], ready],
    ["start"],
    "start",
  ],
  [
    "a receiver that refuses him for minutes",
    [
      told(still, StreamingState.CONNECTION_DISCONNECT, true),
      [still, { what: "still" }],
      [still, { what: "examined", isOpen: true }],
      [onAir, { what: "still" }],
    ],
    ["move", "move", "reportRetry"],
  ],
  [
    "an open line that helps nothing three times, and a closed one",
    [1, 2, 3, 4, 5].map((count): Entry => [still, { what: "examined", isOpen: count < 5 }]),
    ["move", "move", "move", "tellNetworkLost", "tellNetworkLost"].flatMap((order) => [
      order,
      "reportRetry",
    ]),
  ],
  ["a line that is examined when he has left", [[left, { what: "examined", isOpen: true }]], []],
  [
    "a push that fails at its start",
    [pressed(off, "start"), ready, told(left, STREAMING_STARTED_FAILED)],
    ["start", "stop", "开始推流失败，请稍后重试"],
  ],
  [
    "a first picture that does not come",
    [pressed(off, "start"), ready, [onAir, { what: "late" }]],
    ["start", "stop", "reportFailure", "开始推流失败，请稍后重试"],
  ],
  [
    "the same of a guaranteed live, which is tried anew",
    [
      pressed(off, "start"),
      ready,
      ...[1, 2, 3, 4].map((): Entry => [onAir, { what: "late", again: own }]),
    ],
    ["start", "start", "start", "start", "stop", "reportFailure", "开始推流失败，请稍后重试"],
  ],
  [
    "a stop that main does not confirm",
    [pause, [left, { what: "late" }]],
    ["stop", "结束推流失败，请稍后重试"],
  ],
  ["torn lines", [[onAir, { what: "torn" }]], ["startPlain"]],
  ["torn lines when he has left", [[left, { what: "torn" }]], []],
  [
    "a delayed stream is told when it begins, and not again when viewers see it",
    [
      pressed(off, "start"),
      ready,
      told(delayed, StreamingState.STREAMING_REQUEST_URL),
      told(delayed, STREAMING_STARTED),
    ],
    ["start", "afterStart", "开始推流成功"],
  ],
])("%s", (_, entries, said, task) => {
  // A row without a fourth element leaves `task` undefined, and so demands that nothing is under
  // way at its end.
  expect(run(entries)).toEqual({ said, task });
});

test("the last try of a guaranteed live goes to the device's own address, all others ask anew", () => {
  // The state needs press 1 beforehand. With 0 the "ready" would be dropped, no start would be
  // kept, and each "late" below would give no orders.
  let { state } = onAirStep({ ...idle, press: 1 }, ready[1], wanted);
  // Three rounds, as many as `own.most`. Each must pass its state on, because the address depends
  // on the count: `retries` 1 and 2 are below 3, and at 3 the device's own address is put in.
  const addresses = [1, 2, 3].map(() => {
    const step = onAirStep(state, { what: "late", again: own }, onAir);
    state = step.state;
    const [order] = step.orders;
    // Gives false when the first order is no start, so that the comparison fails instead of
    // passing over it.
    return order?.do === "start" && [order.start.pushAddress, order.start.streamUrl];
  });
  expect(addresses).toEqual([
    [undefined, ""],
    [undefined, ""],
    [undefined, own.address],
  ]);
});

test("a stream whose place has changed in 3, 2, 1 asks for it anew", () => {
  const begun = onAirStep(idle, { what: "pressed", to: "start" }, off);
  // The change must come after the press, which resets `hasMoved`. As nothing is pushed yet, no
  // "move" is ordered; the change is only remembered until "ready".
  const moved = onAirStep(begun.state, { what: "unitChanged" }, wanted);
  const [order] = onAirStep(moved.state, ready[1], wanted).orders;
  // The other fields of the prepared start have to survive; only its address is dropped.
  expect(order).toMatchObject({ do: "start", start: { ...start, pushAddress: undefined } });
});
