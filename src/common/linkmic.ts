/**
 * Who is linked with whom: BB host with host, BC host with a viewer, and the forms with many
 * hosts.
 */
export const LinkMicType = {
  BB: 0,
  BC: 1,
  BB_PK: 2,
  BB_MULTI: 3,
  NULL: 4,
  BB_MULTI_PK: 5,
} as const;
export type LinkMicType = (typeof LinkMicType)[keyof typeof LinkMicType];

/** Who takes part in a link-mic. */
export const LinkMicRole = {
  ANCHOR: 1,
  FANS: 2,
} as const;
export type LinkMicRole = (typeof LinkMicRole)[keyof typeof LinkMicRole];

/** How a link-mic room is put together. */
export const LinkMicRoomMode = {
  ANCHOR_FANS: 0,
  FANS_ANCHOR: 1,
  SIDE_BY_SIDED: 2,
  MULTI_HOST: 3,
} as const;
export type LinkMicRoomMode = (typeof LinkMicRoomMode)[keyof typeof LinkMicRoomMode];

/** Which tracks of a link-mic partner are taken. */
export const LinkMicTrackMode = {
  VOICE_VIDEO: 0,
  VIDEO_ONLY: 1,
  VOICE_ONLY: 2,
  NO_VOICE_VIDEO: 3,
} as const;
export type LinkMicTrackMode = (typeof LinkMicTrackMode)[keyof typeof LinkMicTrackMode];

/** Where a PK stands. */
export const PkStatus = {
  PkStatus_NULL: 0,
  PkStatus_Preparing: 1,
  PkStatus_Linking: 2,
  PkStatus_Ending: 3,
  PkStatus_BeforePreparing: 4,
} as const;
export type PkStatus = (typeof PkStatus)[keyof typeof PkStatus];

/** What a PK counts. */
export const PkScoreType = {
  ADD_TO_CART: 1,
  THUMB_UP: 2,
  AWARD: 4,
  MULTI_PK: 5,
} as const;
export type PkScoreType = (typeof PkScoreType)[keyof typeof PkScoreType];

/** What happened in a link-mic room. */
export const LinkMicRoomEvent = {
  REMOTE_NEW_CALL: 0,
  REMOTE_ACCEPT: 1,
  REMOTE_REFUSE: 2,
  REMOTE_OTHER: 3,
  REMOTE_HANGUP: 4,
  CALL_TIMEOUT: 5,
  KICKED: 6,
  REMOTE_FIRST_AUDIO_FRAME: 7,
  REMOTE_FIRST_VIDEO_FRAME: 8,
  SUB_REMOTE_STREAM_STOPPED: 9,
  REMOTE_FIRST_AUDIO_FRAME_TIMEOUT: 10,
  REMOTE_FIRST_VIDEO_FRAME_TIMEOUT: 11,
  REMOTE_JOIN_CHANNEL: 12,
  REMOTE_LEAVE_CHANNEL: 13,
  REMOTE_MUTE: 14,
  REMOTE_UNMUTED: 15,
  LOCAL_MUTE: 16,
  LOCAL_UNMUTED: 17,
  INVITE_REMOTE_FAILED: 18,
  GET_CHANNEL_ID: 19,
  UPDATE_LINKMIC_LOCATION: 20,
  PK_STATUS_CHANGE: 21,
} as const;
export type LinkMicRoomEvent = (typeof LinkMicRoomEvent)[keyof typeof LinkMicRoomEvent];

/** What went wrong in a link-mic room. */
export const LinkMicErrorCode = {
  SUCCESS: 0,
  PARAMS_NULL: 1,
  RTC_ENGINE_NULL: 2,
  ROOM_NOT_INIT: 3,
  IS_IN_LINKING: 4,
  CREATE_STREAM_FAILED: 5,
  INIT_ROOM_FAILED: 6,
  STREAM_HAS_EXISTED: 7,
  USER_IS_NOT_IN_ROOM: 8,
  CHANNEL_ID_IS_EMPTY: 9,
  REMOTE_FIRST_AUDIO_FRAME_TIMEOUT: 110,
  REMOTE_FIRST_VIDEO_FRAME_TIMEOUT: 111,
  INVITE_REMOTE_FAILED: 118,
  ANSWER_REMOTE_FAILED: 119,
  LINKING_NEW_CALL: 120,
} as const;
export type LinkMicErrorCode = (typeof LinkMicErrorCode)[keyof typeof LinkMicErrorCode];

/** Where a link-mic invitation stands. */
export const InviteState = {
  NULL: 0,
  INVITING: 1,
  ACCEPT: 2,
  REFUSE: 3,
  TIMEOUT: 4,
} as const;
export type InviteState = (typeof InviteState)[keyof typeof InviteState];

/** Whom the host has chosen in a list. */
export interface ChosenPeer {
  readonly userId: string;
  readonly userNick?: string;
  readonly liveId?: string;
  readonly roomNum?: string;
  /** Of a host with several devices: the one that is called. */
  readonly pushUserId?: string;
}

/** How a room for several is laid out. */
export interface MultiLinkEntry {
  readonly name?: string;
  readonly icon?: string;
  /** JSON text, and what it holds. */
  readonly config: string;
  readonly parsedConfig: { readonly maxUsersCount?: number | string };
}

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
