import { expect, onTestFinished, test, vi } from "vitest";

import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { OnAir } from "#platform/media/main/onAir.ts";
import type { Push } from "#platform/media/main/push.ts";
import { pushStep, stopped } from "#platform/media/main/pushStates.ts";
import type { Running } from "#platform/media/programme/running.ts";
import type { PushStart } from "#platform/media/protocol.ts";

const reason = StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL;

/** With a push that follows its rules and sends nothing. */
function open() {
  const places: string[] = [];
  const records: Partial<Running>[] = [];
  /** How often whatever else shows him has ended. */
  const left = { times: 0 };
  let state = stopped;
  const happened = (what: "start" | "connected" | "still" | "stop" | "ended") => {
    const step = pushStep(state, { what }, 0);
    state = step.state;
    for (const report of step.tell) onAir.take(report);
    if (step.end) happened("ended");
  };
  const push = {
    get isActive() {
      return state.phase !== "stopped";
    },
    get isWanted() {
      return state.phase !== "stopped" && state.phase !== "stopping";
    },
    start({ address }: { address: string }) {
      places.push(address);
      happened("start");
    },
    move: (address: string) => places.push(address),
    stop: () => happened("stop"),
  };
  const onAir = new OnAir({
    push: push as unknown as Push,
    usual: () => ({ address: "usual", pictureBitrate: () => 1, audioBitrate: 1 }),
    log() {},
    onChange: (record) => records.push(record),
    onLeave: () => left.times++,
  });
  const { goOnAir, startPush, movePush, stopPush } = onAir.answers;
  return {
    onAir,
    places,
    left,
    happened,
    goOnAir: (live: string) => Number(goOnAir(live)),
    startPush: (start: PushStart) => void startPush(start),
    movePush: (word: number, address: string) => void movePush({ word, address }),
    stopPush: () => void stopPush(reason),
    last: () => records.at(-1),
  };
}

test("what rests on an older word of the host starts and moves nothing", () => {
  const { goOnAir, startPush, movePush, stopPush, happened, places, last } = open();
  const word = goOnAir("7");
  stopPush(); // before his push was asked for
  startPush({ word, address: "late" });
  expect(places).toEqual([]);

  const next = goOnAir("8");
  startPush({ word, address: "of the last live" });
  startPush({ word: next, address: "now" });
  happened("connected");
  movePush(next, "late: the pictures flow again");
  happened("still");
  movePush(next, "moved");
  stopPush();
  movePush(next, "late");
  startPush({ word: next, address: "late" });
  expect(places).toEqual(["now", "moved"]);
  expect(last()).toMatchObject({ isPushing: false, push: StreamingState.STREAMING_STOPPED });
});

test("others read that he is on the air from the open room to the end, whatever his line does", () => {
  const { goOnAir, startPush, stopPush, happened, last } = open();
  const seen = () => [last()?.push, last()?.isStill];
  const { STREAMING_STARTING, STREAMING_STARTED, STREAMING_STOPPED } = StreamingState;
  const word = goOnAir("7");
  expect(seen()).toEqual([STREAMING_STARTING, false]);
  startPush({ word });
  expect(seen()).toEqual([STREAMING_STARTING, false]);
  happened("connected");
  expect(seen()).toEqual([STREAMING_STARTED, false]);
  happened("still");
  expect(seen()).toEqual([STREAMING_STARTED, true]);
  startPush({ word, isNew: true }); // it ends and begins; he does neither
  expect(seen()).toEqual([STREAMING_STARTING, false]);
  stopPush();
  expect(seen()).toEqual([STREAMING_STOPPED, false]);
});

test("a delay is counted down to one end, whichever page asks for the push again", () => {
  vi.useFakeTimers({ now: 1000 });
  onTestFinished(() => void vi.useRealTimers());
  const { goOnAir, startPush, happened, last } = open();
  const word = goOnAir("7");
  startPush({ word, delay: 20 });
  const counting = { push: StreamingState.STREAMING_REQUEST_URL, delayedUntil: 21_000 };
  expect(last()).toMatchObject(counting);
  vi.advanceTimersByTime(5000);
  startPush({ word, delay: 20 });
  expect(last()).toMatchObject(counting);
  happened("connected");
  startPush({ word, isNew: true });
  expect(last()).toMatchObject({ delayedUntil: 0 });
});

test("a start that has failed leaves nothing that could begin by itself", () => {
  const { goOnAir, startPush, places, onAir, last } = open();
  const word = goOnAir("7");
  onAir.take({ state: StreamingState.STREAMING_STARTED_FAILED });
  startPush({ word });
  expect([places, last()?.word?.live]).toEqual([[], undefined]);
});

test("a receiver that may hold his lost connection for alive is known until it takes the next one", () => {
  const { goOnAir, startPush, stopPush, happened, last } = open();
  startPush({ word: goOnAir("7") });
  happened("connected");
  happened("still");
  stopPush();
  expect(last()?.word?.lostIn).toBe("7");
  startPush({ word: goOnAir("7") });
  expect(last()?.word?.lostIn).toBe("7");
  happened("connected");
  expect(last()?.word?.lostIn).toBeUndefined();
});

test("a call ends with each word that takes the host off the air, and with nothing that his line does", () => {
  const { goOnAir, startPush, movePush, stopPush, happened, left, onAir } = open();
  const endsCall = (act: () => unknown) => {
    const before = left.times;
    act();
    return left.times > before;
  };
  const word = goOnAir("7");
  startPush({ word });
  happened("connected");
  const goesOn = [
    () => goOnAir("7"), // a page that comes back
    () => happened("still"),
    () => movePush(word, "moved"),
    () => startPush({ word, isNew: true }),
  ];
  expect(goesOn.map(endsCall)).toEqual([false, false, false, false]);
  const leaves = [
    () => stopPush(),
    () => goOnAir("7") && stopPush(), // before his push was asked for
    () => goOnAir("7") && onAir.take({ state: StreamingState.STREAMING_STARTED_FAILED }),
  ];
  expect(leaves.map(endsCall)).toEqual([true, true, true]);
});
