import type { LinkageGame, PkGame } from "#common/contests.ts";
import type {
  CallRecord,
  ChosenPeer,
  InviteState,
  LinkMicType,
  MultiLinkEntry,
  PkStatus,
  RoomEvent,
  RoomGuest,
} from "#common/linkmic.ts";

/**
 * The call that the host is in, or that he is asked about. Main keeps it beside his word and his push, and a page
 * that comes back begins with it. Each part has one writer, who counts its changes.
 */
export interface Call {
  readonly room: CallRoom;
  readonly notes: CallNotes;
}

interface Counted {
  readonly change: number;
}

/** By main, from what the service's rooms have told. */
export interface CallRoom extends Counted {
  /** A room was begun or a call taken, whether or not the service has said so yet. */
  readonly isInRoom: boolean;
  readonly channel?: string | undefined;
  readonly guests: readonly RoomGuest[];
  /** Called by this host, and not answered yet. */
  readonly invited: readonly string[];
  /** Calls that wait for this host's answer. */
  readonly ringing: readonly RoomEvent[];
}

/** By the workbench: what the service, the other hosts and this one have said of it. */
export interface CallNotes extends Counted {
  /** Absent: there is none. */
  readonly type?: LinkMicType | undefined;
  /** The other one of two, or who was called last. */
  readonly peer?: string | undefined;
  /** By seat; null for an empty one. */
  readonly seats: readonly (CallSeat | null)[];
  /** This host has opened a room for several. */
  readonly isHost?: boolean | undefined;
  readonly entry?: MultiLinkEntry | undefined;
  /** Another host has muted this one: his own viewers still hear him. */
  readonly isMutedByOther?: boolean | undefined;
  /** Whom this host alone has muted. */
  readonly mutedPeers?: Readonly<Record<string, boolean>> | undefined;
  /** Who rings, once the host is asked. */
  readonly asked?: IncomingCall | undefined;
  /** A window on another screen shows that scene of guests. */
  readonly projected?: string | undefined;

  readonly progress?: PkProgress | undefined;
  /** Of two. */
  readonly contest?: PkGame | undefined;
  /** Its score has been reported. */
  readonly isScored?: boolean | undefined;
  /** Of several: where they belong, and the one that runs. */
  readonly contestRoom?: string | undefined;
  readonly game?: LinkageGame | undefined;
  /** What the service has yet to hear of contests of two. */
  readonly unreported?: readonly ContestReport[] | undefined;
}

/** Another host or a viewer, as far as he is known here. */
export type PeerInfo = ChosenPeer & { readonly avatar?: string };

export interface CallSeat {
  readonly info?: PeerInfo | undefined;
  /** Of his picture. */
  readonly size?: { readonly width: number; readonly height: number };
  readonly muted: boolean;
  readonly status: InviteState;
  /** He has left a contest: his name and score stay until it is over. */
  readonly hasLeft?: boolean;
}

export interface IncomingCall {
  readonly userId: string;
  /** The room to which he is called: each call has its own. */
  readonly channel: string;
  readonly linkType: LinkMicType;
  /** What the caller's program says of him and his call. */
  readonly ext: CallRecord;
  /** He has answered it, or was calling that host himself: nobody asks him. */
  readonly isTaken?: boolean;
}

export interface PkProgress {
  readonly pkStatus: PkStatus;
  /** Seconds. */
  readonly pkRemainingTime: number;
}

export type ContestReport =
  | { readonly what: "end"; readonly pkId: string | number }
  | {
      readonly what: "score";
      readonly pkId: string | number;
      readonly liveId: string | undefined;
      readonly opponent: string;
      /** By host; absent: nobody has read it here. */
      readonly score?: Readonly<Record<string, string | number>>;
    };

export const noCall: Call = {
  room: { change: 0, isInRoom: false, guests: [], invited: [], ringing: [] },
  notes: { change: 0, seats: [] },
};

/** What was on its way while a part changed here tells nothing new of it. */
export const newerParts = (held: Call, told: Call): Call => ({
  room: newer(held.room, told.room),
  notes: newer(held.notes, told.notes),
});

const newer = <Part extends Counted>(held: Part, told: Part): Part =>
  told.change > held.change ? told : held;
