/*
 * Plays hosts who call each other at nearly the same time, with the real room service and call
 * rules but without a network or windows. Messages, requests and button presses wait in queues by
 * line, and settle runs them one at a time in an order drawn from a seeded generator, so a failing
 * order comes again with the same seed. Each host feeds what LinkMic tells him into callStep and
 * carries out the orders that come back. After each of 300 seeds the guests are compared: nobody
 * may be left waiting, and two who called each other must be together.
 */
import { EventEmitter } from "node:events";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import {
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicType,
  type RoomEvent,
  type RoomReply,
  type RoomRequest,
} from "#common/linkmic.ts";
import { Rooms } from "#localservice/linkmic/rooms.ts";
import { LinkMic } from "#platform/media/main/room/linkMic.ts";
import type { RoomLine } from "#platform/media/main/room/roomLine.ts";
import type { IncomingCall } from "#platform/media/programme/call.ts";
import {
  type CallHappening,
  type CallOrder,
  callStep,
  noWish,
} from "#streaming/linkmic/callStep.ts";
import { HangupCode, isForSeveral } from "#streaming/state/callStates.ts";

/**
 * Two and three hosts who call each other at the same moment: the service's rooms, each program's own side of them
 * and its rules, with every order in which their words can arrive that chance brings. Nobody starts a program.
 */

const word = 1;
let rooms: Rooms;
/** What is on its way, by line: each is in order, all of them are not. */
let lines: Map<string, (() => void)[]>;
/**
 * Made anew for each seed, as are the lines and the calls; nothing may carry over from one order
 * of events to the next.
 */
let hosts: Map<string, Host>;
/** "a b": the first one has called the second. */
let called: Set<string>;

/**
 * What the test can do to one simulated program, and what it reads from it afterwards.
 */
interface Host {
  happened(happening: CallHappening): void;
  readonly linkMic: LinkMic;
  /** The call about which he is asked. */
  asked(): IncomingCall | undefined;
  type(): LinkMicType | undefined;
}

/**
 * Puts an act at the end of its line without running it. The array is replaced and not changed,
 * and a Map keeps the place of a key it already has, so the order of the moves depends on the seed
 * alone.
 */
const later = (line: string, act: () => void) => lines.set(line, [...(lines.get(line) ?? []), act]);

// The timers of the rooms must be fake before open creates them, so that waiting a minute costs no
// time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open(names: readonly string[]): void {
  // One emitter for each name stands for the receiving side of that host's line; the sending side
  // is added below.
  const replies = new Map(names.map((name) => [name, new EventEmitter<{ reply: [RoomReply] }>()]));
  rooms = new Rooms({
    isThere: () => true,
    tell: (user, reply) => later(`to ${user}`, () => replies.get(user)?.emit("reply", reply)),
  });
  for (const name of names) {
    const send = (request: RoomRequest) => {
      // The request reaches the rooms when settle picks it, yet the sender hears at once that it
      // was sent, as with a real line whose answer is still to come.
      later(`from ${name}`, () => rooms.take(name, request));
      return true;
    };
    hosts.set(name, host(name, Object.assign(replies.get(name)!, { send }) as unknown as RoomLine));
  }
}

const callOf = ({ userId = "", channel_id: channel = "", linkType = LinkMicType.BB }: RoomEvent) =>
  ({ userId, channel, linkType, ext: {} }) satisfies IncomingCall;

/** His program, as far as it has to do with calls: it carries out what follows. */
function host(self: string, line: RoomLine): Host {
  // The state of the rules, the call he is asked about, and the kind of call he is in. Happenings
  // and events change them through the functions below.
  let [state, asked, type] = [noWish, undefined, undefined] as [
    typeof noWish,
    IncomingCall | undefined,
    LinkMicType | undefined,
  ];
  const linkMic = new LinkMic({
    line,
    word: () => ({ number: word, live: "7" }),
    note() {},
    tell: ({ info }) => hear(info as RoomEvent),
    showEngine() {},
    handOn() {},
    log() {},
  });
  // Gives the rules a picture of this moment: the room is read afresh each time, and a call he is
  // already asked about is not counted again among those waiting.
  const happened = (happening: CallHappening) => {
    const { room } = linkMic.ask({ do: "isInRoom" });
    const waiting = room.ringing.map(callOf).filter(({ channel }) => channel !== asked?.channel);
    const free = {
      isDirecting: false,
      hasContestRoom: true,
      obstacle: undefined,
      refusal: undefined,
    };
    const now = { word: { number: word, live: "7" }, self, room, type, asked, waiting, ...free };
    const step = callStep(state, happening, now);
    // Stored before the orders are carried out: should one of them make linkMic tell something at
    // once, the next step starts from the new state.
    state = step.state;
    step.orders.forEach(carryOut);
  };
  const carryOut = (order: CallOrder) => {
    switch (order.do) {
      case "call": {
        const { type: kind, info, place } = order.choice;
        const mode = place ? LinkMicRoomMode.MULTI_HOST : LinkMicRoomMode.SIDE_BY_SIDED;
        // The room is opened before the guest is invited into it, and both carry the same word.
        linkMic.ask({ do: "open", type: kind, mode, config: "{}", word });
        linkMic.ask({ do: "invite", user: info.userId, record: {}, word });
        type = kind;
        // Noted when the rules really place a call. A press that they turn down does not count, so
        // those two need not end up together.
        called.add(`${self} ${info.userId}`);
        break;
      }
      case "ask":
        asked = order.call;
        break;
      case "refuse":
        linkMic.ask({ do: "refuse", user: order.call.userId, record: {} });
        // Another call may be refused while he is still asked about this one; then the question
        // stays.
        if (asked?.channel === order.call.channel) asked = undefined;
        break;
      case "take": {
        const { userId: user, channel } = order.call;
        // The question is not cleared here. That happens in hear when the channel's id arrives,
        // and settle looks at isTaken so as not to answer twice.
        linkMic.ask({ do: "accept", user, channel, record: {}, word });
        break;
      }
      case "end":
        linkMic.ask({ do: "leave" });
        [asked, type] = [undefined, undefined];
        break;
      case "reportRefusal": // he is in another call already
        break;
      default:
        // An order that this small host does not know fails the test instead of being passed over.
        throw new Error(`nobody needs "${order.do}" here`);
    }
  };
  // Turns events of the room into happenings for the rules; events without a case change nothing.
  const hear = (event: RoomEvent) => {
    const { userId: user = "" } = event;
    const code = HangupCode.E_HANGUP_CODE_REMOTE_REJECT;
    switch (event.event) {
      case LinkMicRoomEvent.REMOTE_NEW_CALL:
        happened({ what: "rings", call: callOf(event) });
        break;
      // A refusal and a call that rang too long are the same to the rules here: the guest was
      // missed.
      case LinkMicRoomEvent.REMOTE_REFUSE:
      case LinkMicRoomEvent.CALL_TIMEOUT:
        happened({ what: "missed", user, code, tell: "" });
        break;
      case LinkMicRoomEvent.REMOTE_HANGUP:
        happened({ what: "over" });
        break;
      case LinkMicRoomEvent.REMOTE_LEAVE_CHANNEL:
        happened({ what: "guestLeft" });
        break;
      case LinkMicRoomEvent.GET_CHANNEL_ID:
        // The accepted call becomes the current one, and its kind is kept. Whoever was not asked,
        // such as the caller, keeps the kind he set when calling.
        if (asked) [type, asked] = [asked.linkType, undefined];
        break;
    }
  };
  return { happened, linkMic, asked: () => asked, type: () => type };
}

/** Numbers of chance that are the same each time. */
function chance(seed: number): (below: number) => number {
  let value = seed;
  return (below) => {
    // The product stays below 2^53, so it is exact. The seed must not be 0, or all numbers would
    // be 0. From 7919 the first value is 382258049, and with two moves to choose from that gives
    // move 1.
    value = (value * 48_271) % 2_147_483_647;
    return value % below;
  };
}

/** Until nothing is on its way; whoever is asked takes the call sooner or later. */
function settle(pick: (below: number) => number): void {
  for (;;) {
    // Only the first act of each line can be picked, which keeps the order within a line while the
    // lines overtake one another. The line is shortened before the act runs, since the act may add
    // to that same line.
    const moves = [...lines].flatMap(([line, [act, ...others]]) =>
      act ? [() => (lines.set(line, others), act())] : [],
    );
    // An answer is one more move among the messages, so it can come before or after anything that
    // is under way.
    for (const each of hosts.values())
      if (each.asked() && !each.asked()?.isTaken)
        moves.push(() => each.happened({ what: "answered", accept: true }));
    if (moves.length === 0) return;
    moves[pick(moves.length)]!();
  }
}

const guestsOf = (name: string) =>
  hosts
    .get(name)!
    .linkMic.ask({ do: "isInRoom" })
    .room.guests.map(({ user }) => user);

// Each row has a title, the kind of call and who calls whom.
test.each<[string, LinkMicType, readonly [string, string][]]>([
  [
    "two",
    LinkMicType.BB,
    [
      ["a", "b"],
      ["b", "a"],
    ],
  ],
  [
    "two, each into a room for several",
    LinkMicType.BB_MULTI,
    [
      ["a", "b"],
      ["b", "a"],
    ],
  ],
  [
    "two, one of them with another guest",
    LinkMicType.BB_MULTI,
    [
      ["a", "b"],
      ["b", "a"],
      ["b", "c"],
    ],
  ],
  [
    "two, and a third one calls the first",
    LinkMicType.BB,
    [
      ["a", "b"],
      ["b", "a"],
      ["c", "a"],
    ],
  ],
  [
    "two, and a third one calls the second",
    LinkMicType.BB,
    [
      ["a", "b"],
      ["b", "a"],
      ["c", "b"],
    ],
  ],
  [
    "the last two, and the first one calls",
    LinkMicType.BB,
    [
      ["a", "b"],
      ["b", "c"],
      ["c", "b"],
    ],
  ],
  [
    "three in a ring",
    LinkMicType.BB,
    [
      ["a", "b"],
      ["b", "c"],
      ["c", "a"],
    ],
  ],
  [
    "three in a ring, the other way",
    LinkMicType.BB,
    [
      ["a", "c"],
      ["c", "b"],
      ["b", "a"],
    ],
  ],
])(
  "%s call each other: nobody is stuck, and who want each other are together",
  (_, type, calls) => {
    // The number of calls gives the number of hosts: two calls need a and b, three also c.
    const names = ["a", "b", "c"].slice(0, calls.length);
    // A set, because many seeds end in the same fault and one line for each is enough to read.
    const faults = new Set<string>();
    for (let seed = 1; seed <= 300; seed++) {
      [lines, hosts, called] = [new Map(), new Map(), new Set()];
      open(names);
      const pick = chance(seed * 7919);
      const place = isForSeveral(type)
        ? { place: { targetIndex: 0, entryInfo: { config: "{}", parsedConfig: {} } } }
        : {};
      // each presses when he likes to, as long as he has not been drawn into a call
      for (const [from, to] of calls)
        later(`press ${from}`, () =>
          hosts
            .get(from)!
            .happened({ what: "chosen", choice: { type, info: { userId: to }, ...place } }),
        );
      settle(pick);
      // Timeouts put new messages on the lines, so everything has to settle a second time.
      vi.advanceTimersByTime(60_000); // who still rings is given up
      settle(pick);
      const together = names.map((name) => `${name}:${guestsOf(name).join("")}`).join(" ");
      // Stuck means that a call still rings, an invitation or a question is open, or someone sits
      // alone in a room. The last is allowed in a room for several.
      const isStuck = names.some((name) => {
        const { room } = hosts.get(name)!.linkMic.ask({ do: "isInRoom" });
        const isWaiting = room.ringing.length + room.invited.length > 0 || hosts.get(name)!.asked();
        return isWaiting || (room.isInRoom && room.guests.length === 0 && !isForSeveral(type));
      });
      if (isStuck) faults.add(`stuck: ${together}`);
      for (const [from, to] of calls)
        if (
          called.has(`${from} ${to}`) &&
          called.has(`${to} ${from}`) &&
          !guestsOf(from).includes(to)
        )
          faults.add(`apart: ${together}`);
      // Whoever has a guest must be that guest's guest, too.
      for (const name of names)
        for (const guest of guestsOf(name))
          if (!guestsOf(guest).includes(name)) faults.add(`one-sided: ${together}`);
      // The rooms of this seed are closed before the next seed makes its own.
      rooms.close();
    }
    // Compared with an empty list and not by size, so that a failure prints who was with whom.
    expect([...faults]).toEqual([]);
  },
);
