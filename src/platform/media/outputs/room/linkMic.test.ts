import { EventEmitter } from "node:events";

import { expect, test } from "vitest";

import {
  LinkMicErrorCode,
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
  type RoomReply,
  type RoomRequest,
} from "#common/linkmic.ts";
import { LinkMic } from "#platform/media/outputs/room/linkMic.ts";
import type { RoomLine } from "#platform/media/outputs/room/roomLine.ts";
import type { EngineRoom } from "#platform/media/protocol.ts";

/** A host with a line to the service, which says what the test wants. */
function connect() {
  const events = new EventEmitter<{ reply: [RoomReply]; closed: [] }>();
  const sent: RoomRequest[] = [];
  const state = { isOpen: true };
  const send = (request: RoomRequest) => state.isOpen && sent.push(request) > 0;
  const line = Object.assign(events, { send });
  const shown: { room?: EngineRoom | undefined } = {};
  const told: unknown[] = [];
  const linkMic = new LinkMic({
    line: line as unknown as RoomLine,
    tell: ({ info }) => told.push(info),
    handOn() {},
    log() {},
    showEngine: (room) => (shown.room = room),
  });
  const say = (reply: RoomReply) => line.emit("reply", reply);
  return { linkMic, shown, told, say, sent, state, loseLine: () => line.emit("closed") };
}

const [type, mode] = [LinkMicType.BB_MULTI, LinkMicRoomMode.MULTI_HOST];
const roomWithGuest = (muted: boolean): RoomReply => ({
  say: "room",
  room: { channel: "1", type, mode, muted: false, guests: [{ user: "guest", seat: 0, muted }] },
});

test("who speaks again is heard again, though he was muted when the page asked for his state", () => {
  const { linkMic, shown, say } = connect();
  linkMic.ask({ do: "open", type, mode, config: "{}" });
  say(roomWithGuest(true));
  linkMic.ask({ do: "mask", user: "guest", mask: LinkMicTrackMode.VIDEO_ONLY });
  expect(shown.room?.guests).toEqual([expect.objectContaining({ isHeard: false, isSeen: true })]);
  say(roomWithGuest(false));
  expect(shown.room?.guests).toEqual([expect.objectContaining({ isHeard: true, isSeen: true })]);
});

test("a third host who has given up before he is refused ends no running call", () => {
  const { linkMic, shown, told, say } = connect();
  linkMic.ask({ do: "open", type, mode, config: "{}" });
  say(roomWithGuest(false));
  linkMic.ask({ do: "answer", user: "third", accept: false, record: {} });
  const code = LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
  say({ say: "failed", request: "answer", user: "third", code });
  const hangUp = (userId: string, channel_id: string) =>
    say({ say: "event", event: { event: LinkMicRoomEvent.REMOTE_HANGUP, userId, channel_id } });
  hangUp("third", "2");
  expect(shown.room?.guests).toHaveLength(1);
  expect(told).toEqual([]);
  hangUp("guest", "1");
  expect(told).toHaveLength(1);
});

test("who rings is heard while the host still leaves a room, and a page that comes back finds him", () => {
  const { linkMic, told, say, loseLine } = connect();
  const ringing = () => linkMic.ask({ do: "isInRoom" }).ringing;
  linkMic.ask({ do: "open", type, mode, config: "{}" });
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
  expect(linkMic.ask({ do: "back", channel: "1" }).ret).toBe(true);
  state.isOpen = true;
  say({ say: "welcome", user: "host" });
  expect(sent).toEqual([{ say: "back", channel: "1" }]);
});

test.each([
  [LinkMicType.BB_MULTI, ["second", "first"]],
  [LinkMicType.BB_MULTI_PK, ["first", "second"]],
])("in a room of type %s viewers see the guests as the host does", (kind, order) => {
  const { linkMic, shown, say } = connect();
  linkMic.ask({ do: "open", type: kind, mode, config: "{}" });
  const guests = ["first", "second"].map((user, seat) => ({ user, seat, muted: false }));
  say({ say: "room", room: { channel: "1", type: kind, mode, muted: false, guests } });
  expect(shown.room?.guests.map(({ user }) => user)).toEqual(order);
});
