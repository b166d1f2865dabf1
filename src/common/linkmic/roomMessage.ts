import type { LinkMicErrorCode } from "#common/linkmic/linkMicErrorCode.ts";
import type { LinkMicRoomEvent } from "#common/linkmic/linkMicRoomEvent.ts";
import type { LinkMicRoomMode } from "#common/linkmic/linkMicRoomMode.ts";
import type { LinkMicType } from "#common/linkmic/linkMicType.ts";

/**
 * Rooms in which hosts see and hear each other. Each signed-in program keeps one WebSocket to the service,
 * with the session's cookie, and both sides send JSON texts: a program what it wants, the service what has
 * happened. Pictures and voices go from program to program; the service only hands on the words with
 * which two of them find each other.
 */
export type RoomRequest =
  /** A new room, in the place of one that the host was still in. */
  | { say: "open"; type: LinkMicType; mode: LinkMicRoomMode; config: string }
  | { say: "invite"; user: string; record: CallRecord }
  | { say: "cancel"; user: string }
  /** `user`: who had called. */
  | { say: "answer"; user: string; accept: boolean; record: CallRecord }
  /** Oneself, or another one, who then hears of it. */
  | { say: "mute"; user: string; muted: boolean }
  | { say: "kick"; user: string }
  /** Whoever owns a room ends it for all. */
  | { say: "leave" }
  /** After a new line: the seat that the host has, or had before his program ended. */
  | { say: "back"; channel: string }
  | { say: "words"; user: string; words: unknown };

export type RoomReply =
  /** The first one on each line: for whom the service takes the program. */
  | { say: "welcome"; user: string }
  /** The room as the receiver has it now; nothing when he is in none. */
  | { say: "room"; room?: RoomState }
  | { say: "event"; event: RoomEvent }
  /** What the program took for done could not be done. */
  | { say: "failed"; request: RoomRequest["say"]; user?: string; code: LinkMicErrorCode }
  | { say: "words"; user: string; words: unknown }
  /** Recommended for this program's pictures, in a call or not. */
  | { say: "mediaConfig"; message: MediaConfigMessage };

/** The first entry's `config` is a record of green-screen settings. */
export interface MediaConfigMessage {
  readonly traceId: string;
  readonly mediaSdkConfigList: readonly { readonly type: string; readonly config: object }[];
}

/** The way from program to program where there is no direct one. */
export interface RelayAccess {
  /** With words by which it knows this host; they hold for a day. */
  readonly servers: readonly { urls: string; username?: string; credential?: string }[];
  readonly isOnlyWay: boolean;
}

export interface RoomState {
  readonly channel: string;
  readonly type: LinkMicType;
  readonly mode: LinkMicRoomMode;
  readonly muted: boolean;
  readonly guests: readonly RoomGuest[];
  readonly relay?: RelayAccess;
}

/** Another host of the room, as the receiver counts the seats: from 0, himself left out. */
export interface RoomGuest {
  readonly user: string;
  readonly seat: number;
  readonly muted: boolean;
}

/** What hosts tell each other of themselves: nick, avatar, room. It comes from another program. */
export type CallRecord = Readonly<Record<string, unknown>>;

/** As the pages get it, in the SDK's own names. */
export interface RoomEvent {
  readonly event: LinkMicRoomEvent;
  /** The other host that it is about. */
  readonly userId?: string;
  readonly channel_id?: string;
  readonly seatNumber?: number;
  readonly linkType?: LinkMicType;
  readonly video_width?: number;
  readonly video_height?: number;
  readonly pkStatus?: number;
  /** In seconds. */
  readonly pkRemainingTime?: number;
  /** JSON text of his call record. */
  readonly ext?: string;
}

/** The longest message that the service takes. */
export const LONGEST_ROOM_MESSAGE = 65_536;
