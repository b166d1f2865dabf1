/*
 * Ties a LinkMic to the session, so that its events, call record and room reach the pages and the
 * engine, and the engine's words for other hosts go back out through it.
 */
import type { Messages } from "#platform/desktop/main/contract.ts";
import { LinkMic, type LinkMicTools } from "#platform/media/main/room/linkMic.ts";
import type { Session } from "#platform/media/main/session.ts";
import { MediaChannel } from "#platform/media/protocol.ts";

interface RoomOptions extends Pick<LinkMicTools, "line" | "word" | "log"> {
  readonly session: Session;
  readonly messages: Messages;
}

/** The room in which the host meets others, between the service's line, the session and the engine. */
export function openRoom({ session, messages, ...options }: RoomOptions): LinkMic {
  const linkMic = new LinkMic({
    ...options,
    // The rest of the call is read at each report and kept; just its room is replaced.
    note: (room) => session.report({ call: { ...session.running.call, room } }),
    tell: (event) => session.tell(event),
    showEngine: (room) => session.toEngine(MediaChannel.ROOM, room),
    handOn: (user, words) => session.toEngine(MediaChannel.ROOM_WORDS, user, words),
  });
  messages.on(MediaChannel.ROOM_WORDS, (from, user, words) => {
    if (session.isEngine(from)) linkMic.say(String(user), words);
  });
  return linkMic;
}
