/*
 * Runs LinkMic against plain objects that record what it sends to the service, tells the page and
 * shows the engine. Each test makes its own host with connect(), asks as the page does through
 * ask(), and answers as the service does through say(). Replies are emitted synchronously, so an
 * expectation can stand right after the step that causes it. Order matters within a test: the
 * room, the ringing calls and the leave still owed carry over from one step to the next.
 */
import { EventEmitter } from "node:events";

import { expect, test } from "vitest";

import {
  LinkMicErrorCode,
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
  type RoomEvent,
  type RoomReply,
  type RoomRequest,
} from "#common/linkmic.ts";
import { LinkMic } from "#platform/media/main/room/linkMic.ts";
import type { RoomLine } from "#platform/media/main/room/roomLine.ts";
import type { HostWord } from "#platform/media/programme/running.ts";
import type { EngineRoom } from "#platform/media/protocol.ts";

/** A host with a line to the service, which says what the test wants. */
function connect() {
  const events = new EventEmitter<{ reply: [RoomReply]; closed: [] }>();
  const sent: RoomRequest[] = [];
  const state = { isOpen: true };
  // Push returns the new length, so an open line gives true. A closed one gives false and records
  // nothing, as RoomLine does.
  const send = (request: RoomRequest) => state.isOpen && sent.push(request) > 0;
  const line = Object.assign(events, { send });
  // Held in an object, since a plain variable would be copied on return and later rooms would not
  // show.
  const shown: { room?: EngineRoom | undefined } = {};
  const host: { word: HostWord } = { word: { number: 1, live: "7" } };
  // Room events and errors both land here, without their type and owner.
  const told: unknown[] = [];
  const linkMic = new LinkMic({
    line: line as unknown as RoomLine,
    word: () => host.word,
    note() {},
    tell: ({ info }) => told.push(info),
    handOn() {},
    log() {},
    showEngine: (room) => (shown.room = room),
  });
  const say = (reply: RoomReply) => line.emit("reply", reply);
  // The state changes before the event, as in RoomLine, so that whatever the handler sends already
  // fails.
  const loseLine = () => {
    state.isOpen = false;
    line.emit("closed");
  };
  // The line must be open before the welcome, because LinkMic sends what it still owes while it
  // handles that reply.
  const findLine = () => {
    state.isOpen = true;
    say({ say: "welcome", user: "host" });
  };
  return { linkMic, host, shown, told, say, sent, state, loseLine, findLine };
}

const [type, mode] = [LinkMicType.BB_MULTI, LinkMicRoomMode.MULTI_HOST];
/** The number of the host's. */
const word = 1;
const roomWithGuest = (muted: boolean): RoomReply => ({
  say: "room",
  room: { channel: "1", type, mode, muted: false, guests: [{ user: "guest", seat: 0, muted }] },
});

test("who speaks again is heard again, though he was muted when the page asked for his state", () => {
  const { linkMic, shown, say } = connect();
  linkMic.ask({ do: "open", type, mode, config: "{}", word });
  say(roomWithGuest(true));
  // The mask is stored while the guest is muted. It would keep him silent after the mute ends if
  // #enter did not drop it on the change from muted to heard.
  linkMic.ask({ do: "mask", user: "guest", mask: LinkMicTrackMode.VIDEO_ONLY });
  expect(shown.room?.guests).toEqual([expect.objectContaining({ isHeard: false, isSeen: true })]);
  say(roomWithGuest(false));
  expect(shown.room?.guests).toEqual([expect.objectContaining({ isHeard: true, isSeen: true })]);
});

test("a third host who has given up before he is refused ends no running call", () => {
  const { linkMic, shown, told, say } = connect();
  linkMic.ask({ do: "open", type, mode, config: "{}", word });
  say(roomWithGuest(false));
  linkMic.ask({ do: "refuse", user: "third", record: {} });
  const code = LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
  // No call of his was taken, so #caller is undefined and the failure is passed over. Otherwise it
  // would end the room.
  say({ say: "failed", request: "answer", user: "third", code });
  const hangUp = (userId: string, channel_id: string) =>
    say({ say: "event", event: { event: LinkMicRoomEvent.REMOTE_HANGUP, userId, channel_id } });
  // Channel "2" is not the room's "1", so this hang-up is neither told nor acted on. The guest's,
  // with "1", is told.
  hangUp("third", "2");
  expect(shown.room?.guests).toHaveLength(1);
  expect(told).toEqual([]);
  hangUp("guest", "1");
  expect(told).toHaveLength(1);
});

test("who rings is heard while the host still leaves a room, and a page that comes back finds him", () => {
  const { linkMic, told, say, loseLine } = connect();
  const ringing = () => linkMic.ask({ do: "isInRoom" }).room.ringing;
  linkMic.ask({ do: "open", type, mode, config: "{}", word });
  // No room reply without a room follows, so the leave stays pending for the rest of the test.
  linkMic.ask({ do: "leave" });
  const call = { event: LinkMicRoomEvent.REMOTE_NEW_CALL, userId: "caller", channel_id: "2" };
  const end = { ...call, event: LinkMicRoomEvent.REMOTE_HANGUP };
  say({ say: "event", event: call });
  expect(ringing()).toEqual([call]);
  say({ say: "event", event: end });
  say({ say: "event", event: call });
  loseLine(); // and with it the call
  expect(ringing()).toEqual([]);
  expect(told).toEqual([call, end, call, end]);
});

test("who goes back to his room before the line is open is there once it is", () => {
  const { linkMic, say, sent, state } = connect();
  state.isOpen = false;
  // Succeeds although nothing could be sent: the channel is kept, and the welcome sends the
  // request.
  expect(linkMic.ask({ do: "back", channel: "1", word }).ret).toBe(true);
  state.isOpen = true;
  say({ say: "welcome", user: "host" });
  expect(sent).toEqual([{ say: "back", channel: "1" }]);
});

// Seats are 0 and 1. BB_MULTI sorts them downwards, giving second, first; BB_MULTI_PK sorts
// upwards.
test.each([
  [LinkMicType.BB_MULTI, ["second", "first"]],
  [LinkMicType.BB_MULTI_PK, ["first", "second"]],
])("in a room of type %s viewers see the guests as the host does", (kind, order) => {
  const { linkMic, shown, say } = connect();
  linkMic.ask({ do: "open", type: kind, mode, config: "{}", word });
  const guests = ["first", "second"].map((user, seat) => ({ user, seat, muted: false }));
  say({ say: "room", room: { channel: "1", type: kind, mode, muted: false, guests } });
  expect(shown.room?.guests.map(({ user }) => user)).toEqual(order);
});

const rings = {
  say: "event",
  event: { event: LinkMicRoomEvent.REMOTE_NEW_CALL, userId: "caller", channel_id: "2" },
} satisfies RoomReply;
const open = { do: "open", type, mode, config: "{}", word } as const;
const accept = { do: "accept", user: "caller", channel: "2", record: {}, word } as const;

test("who leaves the air leaves his call and refuses who rings, and nothing of it begins again by itself", () => {
  const { linkMic, host, told, say, sent } = connect();
  linkMic.ask(open);
  say(roomWithGuest(false));
  say(rings);
  // Drops the opening request, so that what follows holds the words of leaving alone.
  sent.length = 0;
  host.word = { number: 2 };
  linkMic.leaveAir();
  const refusal = { accept: false, record: { reasonCode: "notStreaming" } };
  expect(sent).toEqual([{ say: "answer", user: "caller", ...refusal }, { say: "leave" }]);
  // The ring itself was told too, hence the filter.
  const ends = told.filter((info) => (info as RoomEvent).event === LinkMicRoomEvent.REMOTE_HANGUP);
  expect(ends.map((info) => (info as RoomEvent).userId)).toEqual(["caller", "guest"]);

  // what the service answers late rests on his last word, also in his next live
  sent.length = 0;
  // He must be ringing again, or accept would fail for want of a call and not because of the
  // host's word.
  say(rings);
  // The requests carry word 1. The host has in turn another number with no live, another number
  // with a live, and the same number while ending.
  for (const next of [
    { number: 2 },
    { number: 3, live: "8" },
    { number: 1, live: "7", isEnding: true },
  ]) {
    host.word = next;
    const late = [open, accept, { do: "back", channel: "1", word } as const];
    expect(late.map((request) => linkMic.ask(request).ret)).toEqual([false, false, false]);
  }
  expect(sent).toEqual([]);
});

// With the line gone first, the leave cannot be sent and is owed. With the host gone first, it is
// sent but unconfirmed when the line closes, and so is owed as well.
test.each([
  ["was down", ["line", "host"]],
  ["was dead, though nobody knew it yet,", ["host", "line"]],
])("who has hung up while his line %s says so as soon as it is back", (_, ends) => {
  const { linkMic, say, sent, loseLine, findLine } = connect();
  // Makes "host" the known user. An owed leave is sent only when the same user is welcomed again.
  findLine();
  linkMic.ask(open);
  say(roomWithGuest(false));
  for (const end of ends)
    if (end === "line") loseLine();
    else linkMic.leaveAir();
  sent.length = 0;
  findLine();
  expect(sent).toEqual([{ say: "leave" }]);
  sent.length = 0;
  // The debt is paid once, and the channel was forgotten on leaving, so a further welcome sends
  // neither leave nor back.
  findLine();
  expect(sent).toEqual([]);
});

test("an answer is for the call that the host has answered, not for the next one of the same caller", () => {
  const { linkMic, say, sent } = connect();
  say(rings);
  // Calls are kept by caller, so this one replaces channel "2" with "3", and the accept for "2" no
  // longer matches.
  say({ say: "event", event: { ...rings.event, channel_id: "3" } });
  expect(linkMic.ask(accept).ret).toBe(false);
  expect(sent).toEqual([]);
});
