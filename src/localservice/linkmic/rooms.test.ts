/*
 * Drives Rooms directly on a faked clock and compares what the users would be told. The tools
 * handed to Rooms write events and failures as short lines into heard, in the order in which they
 * come, and keep the latest guest list of a user in seen. A owns the rooms here and calls the
 * others; forgetting narrows heard to what a single step brings about.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";

import {
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicType,
  type RoomRequest,
} from "#common/linkmic.ts";
import { nameOf } from "#common/text.ts";
import { Rooms } from "#localservice/linkmic/rooms.ts";

let rooms: Rooms;
let heard: string[];
/** Who sees whom, as the programs were told last. */
let seen: Record<string, string[]>;

beforeEach(() => {
  // Comes before new Rooms, whose constructor already starts an interval; one started on the real
  // clock would not move with advanceTimersByTime.
  vi.useFakeTimers();
  heard = [];
  seen = {};
  rooms = new Rooms({
    isThere: (user) => user !== "away",
    tell(user, reply) {
      // A reply without a room means that the user is in none any more, which shows as an empty
      // list.
      if (reply.say === "room") seen[user] = reply.room?.guests.map((guest) => guest.user) ?? [];
      if (reply.say === "failed") heard.push(`${user}: ${reply.request} fails with ${reply.code}`);
      // Other replies, such as words handed on, leave no trace in heard.
      if (reply.say !== "event") return;
      const { event, userId = "", seatNumber, ext = "{}" } = reply.event;
      const { reasonCode } = JSON.parse(ext) as { reasonCode?: string };
      // Seat 0 must stay in the line, so the filter drops undefined and the empty string and not
      // every falsy part.
      heard.push(
        [`${user}:`, nameOf(LinkMicRoomEvent, event), userId, seatNumber, reasonCode]
          .filter((part) => part !== undefined && part !== "")
          .join(" "),
      );
    },
  });
});
afterEach(() => {
  // Runs while the clock is still faked, since the timers to be cleared belong to it.
  rooms.close();
  vi.useRealTimers();
});

const open = (type: LinkMicType, mode: LinkMicRoomMode): RoomRequest => ({
  say: "open",
  type,
  mode,
  config: "1",
});
const forTwo = open(LinkMicType.BB, LinkMicRoomMode.SIDE_BY_SIDED);
const forSeveral = open(LinkMicType.BB_MULTI, LinkMicRoomMode.MULTI_HOST);

function invite(guest: string, record: object = {}): void {
  rooms.take("A", { say: "invite", user: guest, record: { ...record } });
}

/**
 * Rings and accepts at once, so no ringing time passes; A must have opened a room before.
 */
function call(guest: string, seat = 0, record: object = {}): void {
  invite(guest, { toSeatNumber: seat, ...record });
  rooms.take(guest, { say: "answer", user: "A", accept: true, record: {} });
}

/**
 * The tools read the variable heard anew at each event, so the fresh array receives what act
 * causes.
 */
function forgetting(act: () => void): string[] {
  heard = [];
  act();
  return heard;
}

test("a call that is taken brings both together, and whoever hangs up ends it for both", () => {
  rooms.take("A", forTwo);
  call("B");
  // The guest gets the channel before the caller hears of the acceptance, and the joins come last.
  // Both seats are 0: B was given seat 0, and a guest sees the owner at 0 although the owner's own
  // seat is -1.
  expect(heard).toEqual([
    "A: GET_CHANNEL_ID",
    "B: REMOTE_NEW_CALL A",
    "B: GET_CHANNEL_ID",
    "A: REMOTE_ACCEPT B",
    "A: REMOTE_JOIN_CHANNEL B 0",
    "B: REMOTE_JOIN_CHANNEL A 0",
  ]);
  expect(seen).toEqual({ A: ["B"], B: ["A"] });
  // The one who hangs up gets no event himself, just the reply that empties his list.
  expect(forgetting(() => rooms.take("B", { say: "leave" }))).toEqual(["A: REMOTE_HANGUP B"]);
  expect(seen).toEqual({ A: [], B: [] });
});

test("each way in which nobody comes has its own event on both sides", () => {
  rooms.take("A", forTwo);
  invite("B");
  const refusal = { reasonCode: "linked" };
  const refuse = () =>
    rooms.take("B", { say: "answer", user: "A", accept: false, record: refusal });
  expect(forgetting(refuse)).toEqual(["A: REMOTE_REFUSE B linked"]);
  expect(forgetting(refuse)).toEqual(["B: answer fails with 8"]); // too late
  expect(forgetting(() => invite("away"))).toEqual(["A: INVITE_REMOTE_FAILED away"]);
  invite("B");
  // B is still ringing, so a second call to him is turned down and the first one goes on.
  expect(forgetting(() => invite("B"))).toEqual(["A: invite fails with 7"]);
  // Exactly the default of ringing; the call ends at this very tick.
  expect(forgetting(() => vi.advanceTimersByTime(30_000))).toEqual([
    "A: CALL_TIMEOUT B",
    "B: REMOTE_HANGUP A callTimeout",
  ]);
  invite("B");
  expect(forgetting(() => rooms.take("A", { say: "leave" }))).toEqual(["B: REMOTE_HANGUP A"]);
});

test("in a room for several only its owner mutes and removes others, and each sees the others' seats", () => {
  rooms.take("A", forSeveral);
  for (const [seat, guest] of ["B", "C", "D"].entries()) call(guest, seat);
  // C sits on seat 1. B on seat 0 is below him and moves up to 1, while D on seat 2 stays at 2.
  expect(heard.filter((line) => line.startsWith("C: REMOTE_JOIN"))).toEqual([
    "C: REMOTE_JOIN_CHANNEL A 0",
    "C: REMOTE_JOIN_CHANNEL B 1",
    "C: REMOTE_JOIN_CHANNEL D 2",
  ]);
  const mute = (user: string, muted: boolean) =>
    rooms.take(user, { say: "mute", user: "C", muted });
  expect(forgetting(() => mute("B", true))).toEqual(["B: mute fails with 8"]);
  // A gets no event for what he did himself, only the new state.
  expect(forgetting(() => mute("A", true))).toEqual([
    "C: LOCAL_MUTE",
    "B: REMOTE_MUTE C",
    "D: REMOTE_MUTE C",
  ]);
  expect(forgetting(() => rooms.take("B", { say: "kick", user: "C" }))).toEqual([
    "B: kick fails with 8",
  ]);
  expect(forgetting(() => rooms.take("A", { say: "kick", user: "C" }))).toEqual([
    "C: REMOTE_HANGUP A",
    "B: REMOTE_LEAVE_CHANNEL C",
    "D: REMOTE_LEAVE_CHANNEL C",
  ]);
  expect(seen).toEqual({ A: ["B", "D"], B: ["A", "D"], C: [], D: ["A", "B"] });
  expect(forgetting(() => rooms.take("A", { say: "leave" }))).toEqual([
    "B: REMOTE_HANGUP A",
    "D: REMOTE_HANGUP A",
  ]);
});

test("a program that ends is missed after a moment; in a room for several its seat waits for it", () => {
  rooms.take("A", forTwo);
  call("B");
  rooms.lost("B");
  vi.advanceTimersByTime(2000);
  rooms.take("B", { say: "back", channel: rooms.roomOf("A")!.id });
  // The break lasted 2000 of the 4000 allowed; these 5000 run past the point at which the timer
  // would have fired, had back not stopped it.
  expect(forgetting(() => vi.advanceTimersByTime(5000))).toEqual([]);
  rooms.lost("B");
  expect(forgetting(() => vi.advanceTimersByTime(4000))).toEqual(["A: REMOTE_HANGUP B"]);

  rooms.take("A", forSeveral);
  call("B", 0);
  call("C", 1);
  const channel = rooms.roomOf("A")!.id;
  rooms.lost("A");
  expect(forgetting(() => vi.advanceTimersByTime(4000))).toEqual([
    "B: REMOTE_LEAVE_CHANNEL A",
    "C: REMOTE_LEAVE_CHANNEL A",
  ]);
  rooms.take("A", { say: "back", channel });
  // A is first in the lists again, because his entry stayed in the members while he was away.
  expect(seen).toEqual({ A: ["B", "C"], B: ["A", "C"], C: ["A", "B"] });
});

test("a contest's time comes to both sides once a second", () => {
  rooms.contestStatus = (id) => (id === "9" ? { pkStatus: 2, pkRemainingTime: 60 } : undefined);
  rooms.take("A", open(LinkMicType.BB_PK, LinkMicRoomMode.SIDE_BY_SIDED));
  // The number 9 reaches contestStatus as the text "9".
  call("B", 0, { pkId: 9 });
  expect(forgetting(() => vi.advanceTimersByTime(1000))).toEqual([
    "A: PK_STATUS_CHANGE",
    "B: PK_STATUS_CHANGE",
  ]);
});

test("words go only between hosts of one room", () => {
  rooms.take("A", forTwo);
  call("B");
  const say = (user: string, to: string) =>
    forgetting(() => rooms.take(user, { say: "words", user: to, words: {} }));
  // An empty list says here that no failure came back; that B got the words is not recorded.
  expect(say("A", "B")).toEqual([]);
  expect(say("C", "B")).toEqual(["C: words fails with 8"]);
});
