import { EventEmitter } from "node:events";

import { expect, test } from "vitest";

import { LinkMicRoomMode } from "#common/linkmic/linkMicRoomMode.ts";
import { LinkMicTrackMode } from "#common/linkmic/linkMicTrackMode.ts";
import { LinkMicType } from "#common/linkmic/linkMicType.ts";
import type { RoomReply } from "#common/linkmic/roomMessage.ts";
import { LinkMic } from "#platform/media/outputs/room/linkMic.ts";
import type { RoomLine } from "#platform/media/outputs/room/roomLine.ts";
import type { EngineRoom } from "#platform/media/protocol.ts";

test("who speaks again is heard again, though he was muted when the page asked for his state", () => {
  const line = Object.assign(new EventEmitter<{ reply: [RoomReply] }>(), { send: () => true });
  let shown: EngineRoom | undefined;
  const linkMic = new LinkMic({
    line: line as unknown as RoomLine,
    tell() {},
    handOn() {},
    log() {},
    showEngine: (room) => (shown = room),
  });
  const [type, mode] = [LinkMicType.BB_MULTI, LinkMicRoomMode.MULTI_HOST];
  const tellRoom = (muted: boolean) => {
    const guests = [{ user: "guest", seat: 0, muted }];
    const room = { channel: "1", type, mode, muted: false, guests };
    line.emit("reply", { say: "room", room });
  };
  linkMic.ask({ do: "open", type, mode, config: "{}" });
  tellRoom(true);
  linkMic.ask({ do: "mask", user: "guest", mask: LinkMicTrackMode.VIDEO_ONLY });
  expect(shown?.guests).toEqual([expect.objectContaining({ isHeard: false, isSeen: true })]);
  tellRoom(false);
  expect(shown?.guests).toEqual([expect.objectContaining({ isHeard: true, isSeen: true })]);
});
