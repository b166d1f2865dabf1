/*
 * Keeps the rooms that link hosts, and turns requests and broken lines into changes of these rooms
 * and messages to the people concerned. A request enters by take, which picks the handler by its
 * say; a code other than SUCCESS goes back to the asker as a failure. A called guest stands in the
 * room's calls until he answers and then in its members, and a user is a member of one room at
 * most. Timers on calls and members end what nobody answers or comes back to, so whoever removes
 * an entry also clears its timer. State goes out by #update, events by #say.
 */
import { randomUUID } from "node:crypto";

import {
  LinkMicErrorCode,
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicType,
  type CallRecord,
  type RoomEvent,
  type RoomReply,
  type RoomRequest,
  type RoomState,
} from "#common/linkmic.ts";

/** A line that breaks for a moment costs nobody his call. */
const SHORT_BREAK = 4000;
/** In a room for several a seat can be taken again, also after a new start of the program. */
const KEPT_SEAT = 300_000;

/**
 * A place in a room, which outlasts a broken line: the entry stays while isAway is set and goes
 * when the seat is given up.
 */
interface Member {
  /** As the owner counts them; his own is -1. */
  readonly seat: number;
  muted: boolean;
  /** His line has been broken for so long that the others were told. */
  isAway: boolean;
  /**
   * Serves two waits, one after the other: first the short break, then the kept seat. A new wait
   * must not start while an old one still runs.
   */
  timer?: NodeJS.Timeout;
}

/**
 * A ring that has not been answered yet.
 */
interface Call {
  /**
   * What the caller wished for; the real seat is found when the guest accepts, as another may have
   * sat down meanwhile.
   */
  readonly seat: number;
  readonly timer: NodeJS.Timeout;
}

interface Room {
  readonly id: string;
  readonly type: LinkMicType;
  readonly mode: LinkMicRoomMode;
  /**
   * The opener's text after JSON.parse, or undefined if it was no JSON.
   */
  readonly config: unknown;
  readonly owner: string;
  /**
   * Includes those who are away. The order of entry is also the order of the guests in every state
   * sent out.
   */
  readonly members: Map<string, Member>;
  /** What each host last told of himself. */
  readonly records: Map<string, CallRecord>;
  /**
   * By the guest who is being rung.
   */
  readonly calls: Map<string, Call>;
}

export interface RoomsTools {
  tell(user: string, reply: RoomReply): void;
  /** His program keeps a line open. */
  isThere(user: string): boolean;
}

type ContestStatus = Pick<RoomEvent, "pkStatus" | "pkRemainingTime">;

/**
 * Ties each kind of request to a handler for its own shape, so that a new kind without a handler
 * does not compile.
 */
type Answers = {
  [Name in RoomRequest["say"]]: (
    user: string,
    request: Extract<RoomRequest, { say: Name }>,
  ) => LinkMicErrorCode;
};

/** Who is in which room, who rings whom, and what everybody hears of it. */
export class Rooms {
  /** How long a program rings. */
  ringing = 30_000;
  /** How a contest of two stands, by its id. */
  contestStatus: (id: string) => ContestStatus | undefined = () => undefined;
  readonly #rooms = new Map<string, Room>();
  readonly #tools: RoomsTools;
  readonly #clock: NodeJS.Timeout;

  constructor(tools: RoomsTools) {
    this.#tools = tools;
    this.#clock = setInterval(() => this.#tellContests(), 1000);
    // The interval alone must not keep the process running.
    this.#clock.unref();
  }

  /** `user` is known from his line, never from the message. */
  take(user: string, request: RoomRequest): void {
    // The compiler cannot connect the handler found by say with the shape of this request, hence
    // the cast. The fields must have been checked before, as requestIn does for messages from a
    // line.
    const answer = this.#answers[request.say] as (
      user: string,
      request: RoomRequest,
    ) => LinkMicErrorCode;
    const code = answer(user, request);
    if (code === LinkMicErrorCode.SUCCESS) return;
    const other = "user" in request ? { user: request.user } : {};
    this.#tools.tell(user, { say: "failed", request: request.say, ...other, code });
  }

  /** By what a program says. */
  readonly #answers: Answers = {
    // Arrow functions, because take calls the handler detached from the object and this would be
    // lost otherwise.
    open: (user, wish) => this.#open(user, wish),
    invite: (user, { user: guest, record }) => this.#invite(user, guest, record),
    cancel: (user, { user: guest }) => this.#cancel(user, guest),
    answer: (user, { user: caller, accept, record }) => this.#answer(user, caller, accept, record),
    mute: (user, { user: whom, muted }) => this.#mute(user, whom, muted),
    kick: (user, { user: guest }) => this.#kick(user, guest),
    leave: (user) => this.#leave(user),
    back: (user, { channel }) => this.#back(user, channel),
    words: (user, { user: to, words }) => this.#handOn(user, to, words),
  };

  /**
   * Finds him also while he is away, but not while he is merely being rung. The first hit is
   * enough, since #open and #answer take a user out of his old room before he enters another.
   */
  roomOf(user: string): Room | undefined {
    return [...this.#rooms.values()].find((room) => room.members.has(user));
  }

  /** In a call, ringing or being rung. */
  isBusy(user: string): boolean {
    return [...this.#rooms.values()].some((room) => room.members.has(user) || room.calls.has(user));
  }

  /** Who is there beside him. */
  membersOf(channel: string, user: string) {
    const room = this.#rooms.get(channel);
    if (!room?.members.has(user)) return undefined;
    const others = presentIn(room, user).map((other) => ({
      user: other,
      muted: room.members.get(other)?.muted ?? false,
    }));
    return { isOwner: room.owner === user, others };
  }

  /** The room for several that his program has dropped out of and that still goes on. */
  keptSeat(user: string) {
    const room = this.roomOf(user);
    // Someone within the short break is not away yet and gets undefined here too.
    if (!room?.members.get(user)?.isAway) return undefined;
    const { id: channel, owner } = room;
    const record = room.records.get(owner) ?? {};
    return { channel, owner, record, users: [...room.members.keys()] };
  }

  /** His program has ended, hangs, or its cable is out. */
  lost(user: string): void {
    // Several rooms may be ringing him at once, and each of their owners hears of a timeout
    // without waiting for the rest of the ringing.
    for (const room of this.#rooms.values()) if (room.calls.has(user)) this.#noAnswer(room, user);
    const room = this.roomOf(user);
    const member = room?.members.get(user);
    // Someone already away has the long timer of his kept seat; a further break must not replace
    // it with the short one.
    if (!room || !member || member.isAway) return;
    clearTimeout(member.timer);
    // A new line does not stop this by itself; the program has to say back with the room's
    // channel.
    member.timer = setTimeout(() => this.#giveUp(room, user, member), SHORT_BREAK);
  }

  /**
   * Ends silently: nobody is told, but no timer is left that could act on a room afterwards.
   */
  close(): void {
    clearInterval(this.#clock);
    for (const room of this.#rooms.values()) {
      for (const { timer } of room.calls.values()) clearTimeout(timer);
      for (const { timer } of room.members.values()) clearTimeout(timer);
    }
    this.#rooms.clear();
  }

  #open(user: string, { type, mode, config }: Extract<RoomRequest, { say: "open" }>) {
    // Whoever is in no room gets an error code from this, which does not matter here.
    this.#leave(user);
    const room: Room = {
      id: randomUUID(),
      type,
      mode,
      config: parsed(config),
      owner: user,
      members: new Map([[user, { seat: -1, muted: false, isAway: false }]]),
      records: new Map(),
      calls: new Map(),
    };
    this.#rooms.set(room.id, room);
    this.#update(room);
    this.#say(room, user, LinkMicRoomEvent.GET_CHANNEL_ID);
    return LinkMicErrorCode.SUCCESS;
  }

  #invite(user: string, guest: string, record: CallRecord): LinkMicErrorCode {
    const room = this.roomOf(user);
    if (room?.owner !== user) return LinkMicErrorCode.ROOM_NOT_INIT;
    // Someone whose seat is kept while he is away passes this check and can be called again.
    if (room.calls.has(guest) || isIn(room, guest)) return LinkMicErrorCode.STREAM_HAS_EXISTED;
    room.records.set(user, record);
    if (guest === user || !this.#tools.isThere(guest)) {
      // Reported as an event and not as a failure, so SUCCESS goes back and take adds nothing.
      this.#say(room, user, LinkMicRoomEvent.INVITE_REMOTE_FAILED, { userId: guest });
      return LinkMicErrorCode.SUCCESS;
    }
    const timer = setTimeout(() => this.#noAnswer(room, guest), this.ringing);
    // The record comes from the program, so the seat may be anything: "2" gives 2, while a missing
    // one, -1, 1.5 or a word gives 0.
    const seat = Number(record["toSeatNumber"] ?? 0);
    room.calls.set(guest, { timer, seat: Number.isInteger(seat) && seat >= 0 ? seat : 0 });
    // Only a config that was a JSON object, array or null travels with the call; the text "1"
    // becomes a number and is left out.
    const config = typeof room.config === "object" ? { config: room.config } : {};
    this.#say(room, guest, LinkMicRoomEvent.REMOTE_NEW_CALL, {
      userId: user,
      ext: JSON.stringify({ ...record, ...config }),
    });
    return LinkMicErrorCode.SUCCESS;
  }

  /**
   * Ends a ring from the owner's side, whether its time ran out or the guest's line broke. Each
   * side gets an event of its own.
   */
  #noAnswer(room: Room, guest: string): void {
    this.#endCall(room, guest);
    this.#say(room, room.owner, LinkMicRoomEvent.CALL_TIMEOUT, { userId: guest });
    // A copy, so that the reason does not stick to the owner's stored record and turn up in later
    // events.
    const record = { ...room.records.get(room.owner), reasonCode: "callTimeout" };
    this.#say(room, guest, LinkMicRoomEvent.REMOTE_HANGUP, {
      userId: room.owner,
      ext: JSON.stringify(record),
    });
  }

  #cancel(user: string, guest: string): LinkMicErrorCode {
    const room = this.roomOf(user);
    if (!room?.calls.has(guest)) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    this.#endCall(room, guest);
    this.#say(room, guest, LinkMicRoomEvent.REMOTE_HANGUP, about(room, user));
    return LinkMicErrorCode.SUCCESS;
  }

  /**
   * Returns the call that was open, or undefined; #answer learns from this whether it came in
   * time.
   */
  #endCall(room: Room, guest: string): Call | undefined {
    const call = room.calls.get(guest);
    clearTimeout(call?.timer);
    room.calls.delete(guest);
    return call;
  }

  #answer(guest: string, caller: string, accept: boolean, record: CallRecord): LinkMicErrorCode {
    const room = this.roomOf(caller);
    // The ring ends before anything else, for a refusal as well, so its timeout can no longer fire
    // and a second answer finds nothing.
    const call = room && this.#endCall(room, guest);
    if (!room || !call) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM; // too late
    room.records.set(guest, record);
    if (!accept) {
      this.#say(room, caller, LinkMicRoomEvent.REMOTE_REFUSE, about(room, guest));
      return LinkMicErrorCode.SUCCESS;
    }
    // Must come before he is entered below. It also clears a seat kept for him in this same room,
    // so that freeSeat can give it out again.
    this.#leave(guest);
    room.members.set(guest, { seat: freeSeat(room, call.seat), muted: false, isAway: false });
    this.#say(room, guest, LinkMicRoomEvent.GET_CHANNEL_ID);
    this.#say(room, caller, LinkMicRoomEvent.REMOTE_ACCEPT, about(room, guest));
    this.#introduce(room, guest);
    return LinkMicErrorCode.SUCCESS;
  }

  /** Both sides of every new pair hear of each other; then their programs connect. */
  #introduce(room: Room, guest: string): void {
    // The guest must already be a member and present, or the states sent here would lack him when
    // the join events arrive.
    this.#update(room);
    const join = (to: string, other: string) =>
      this.#say(room, to, LinkMicRoomEvent.REMOTE_JOIN_CHANNEL, {
        ...about(room, other),
        seatNumber: seatFor(room, to, other),
      });
    for (const other of presentIn(room, guest)) {
      join(other, guest);
      join(guest, other);
    }
  }

  /** In a room for several only its owner may do it to others. */
  #mute(user: string, whom: string, muted: boolean): LinkMicErrorCode {
    const room = this.roomOf(user);
    const member = room?.members.get(whom);
    if (!room) return LinkMicErrorCode.ROOM_NOT_INIT;
    // Oneself one may always mute, and in a room for two either side may mute the other.
    const mayMute = whom === user || room.owner === user || !isForSeveral(room);
    if (!member || !mayMute) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    member.muted = muted; // whoever comes later finds it in the room's state
    this.#update(room);
    const { LOCAL_MUTE, LOCAL_UNMUTED, REMOTE_MUTE, REMOTE_UNMUTED } = LinkMicRoomEvent;
    if (whom !== user) this.#say(room, whom, muted ? LOCAL_MUTE : LOCAL_UNMUTED);
    // Neither the muted one nor the one who did it is in this round; the latter has the new state
    // from #update.
    for (const other of presentIn(room, whom))
      if (other !== user)
        this.#say(room, other, muted ? REMOTE_MUTE : REMOTE_UNMUTED, about(room, whom));
    return LinkMicErrorCode.SUCCESS;
  }

  #kick(user: string, guest: string): LinkMicErrorCode {
    const room = this.roomOf(user);
    if (room?.owner !== user || guest === user) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    // For a guest who is still being rung, removing him means calling off the ring.
    if (room.calls.has(guest)) return this.#cancel(user, guest);
    if (!room.members.has(guest)) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    this.#say(room, guest, LinkMicRoomEvent.REMOTE_HANGUP, about(room, user));
    // Naming the owner here spares him the leaving event. He stays in the room, also in one for
    // two, and can call someone else.
    this.#remove(room, guest, user);
    return LinkMicErrorCode.SUCCESS;
  }

  #leave(user: string): LinkMicErrorCode {
    const room = this.roomOf(user);
    if (!room) return LinkMicErrorCode.ROOM_NOT_INIT;
    // A guest in a room for several gives up just his own seat; in the other cases the room ends
    // for everybody.
    if (room.owner === user || !isForSeveral(room)) this.#end(room, user);
    else this.#remove(room, user);
    return LinkMicErrorCode.SUCCESS;
  }

  #end(room: Room, by: string): void {
    // Has to happen while the room is still in #rooms, because #cancel looks it up by its owner;
    // after the deletion the guests would go on ringing.
    for (const guest of room.calls.keys()) this.#cancel(room.owner, guest);
    this.#rooms.delete(room.id);
    for (const [user, { timer }] of room.members) {
      clearTimeout(timer);
      this.#tools.tell(user, { say: "room" });
      if (user !== by) this.#say(room, user, LinkMicRoomEvent.REMOTE_HANGUP, about(room, by));
    }
  }

  /** `knows`: who has done it himself. */
  #remove(room: Room, user: string, knows?: string): void {
    const member = room.members.get(user);
    clearTimeout(member?.timer);
    room.members.delete(user);
    this.#tools.tell(user, { say: "room" });
    this.#update(room);
    // The others heard of his leaving when #giveUp marked him as away, and must not hear it twice.
    if (member?.isAway) return;
    for (const other of presentIn(room, user))
      if (other !== knows)
        this.#say(room, other, LinkMicRoomEvent.REMOTE_LEAVE_CHANNEL, about(room, user));
  }

  #giveUp(room: Room, user: string, member: Member): void {
    // With two there is nobody left to keep a seat for, so the call is over.
    if (!isForSeveral(room)) {
      this.#end(room, user);
      return;
    }
    // Set before #update, which would otherwise still list him and send him a state.
    member.isAway = true;
    // A room in which nobody is present any more ends at once, together with the seats kept in it.
    if (presentIn(room, user).length === 0) {
      this.#end(room, user);
      return;
    }
    this.#update(room);
    for (const other of presentIn(room, user))
      this.#say(room, other, LinkMicRoomEvent.REMOTE_LEAVE_CHANNEL, about(room, user));
    // Counted from the end of the short break, so a seat is lost 304 seconds after the line broke.
    // If it is the owner's, the whole room goes with it.
    member.timer = setTimeout(
      () => (room.owner === user ? this.#end(room, user) : this.#remove(room, user)),
      KEPT_SEAT,
    );
  }

  #back(user: string, channel: string): LinkMicErrorCode {
    const room = this.#rooms.get(channel);
    const member = room?.members.get(user);
    // Too late: the room has ended or his seat in it was given up, and he must be called anew.
    if (!room || !member) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    clearTimeout(member.timer);
    if (member.isAway) {
      member.isAway = false;
      // The others were told that he left, so he is introduced like a newcomer, but with his old
      // seat and mute state.
      this.#say(room, user, LinkMicRoomEvent.GET_CHANNEL_ID);
      this.#introduce(room, user);
    } else this.#update(room); // nobody has missed him
    return LinkMicErrorCode.SUCCESS;
  }

  #handOn(user: string, to: string, words: unknown): LinkMicErrorCode {
    const room = this.roomOf(user);
    // roomOf also finds someone who is away, so the sender's presence is checked as well as the
    // receiver's.
    if (!room || !isIn(room, user) || !isIn(room, to)) return LinkMicErrorCode.USER_IS_NOT_IN_ROOM;
    this.#tools.tell(to, { say: "words", user, words });
    return LinkMicErrorCode.SUCCESS;
  }

  /** Everybody's own copy of the room. It comes before the event that tells why it has changed. */
  #update(room: Room): void {
    // Built separately for each, since the guests and their seats depend on who is looking.
    for (const user of presentIn(room))
      this.#tools.tell(user, { say: "room", room: stateFor(room, user) });
  }

  #say(room: Room, to: string, event: LinkMicRoomEvent, more: Partial<RoomEvent> = {}): void {
    const all = { event, channel_id: room.id, linkType: room.type, ...more };
    this.#tools.tell(to, { say: "event", event: all });
  }

  #tellContests(): void {
    for (const room of this.#rooms.values()) {
      if (room.type !== LinkMicType.BB_PK || room.members.size < 2) continue;
      // From the record of the owner's latest invitation, as #invite replaces the stored one each
      // time.
      const id = room.records.get(room.owner)?.["pkId"] as string | number | undefined;
      const contest = id === undefined ? undefined : this.contestStatus(String(id));
      if (!contest) continue;
      for (const user of presentIn(room))
        this.#say(room, user, LinkMicRoomEvent.PK_STATUS_CHANGE, contest);
    }
  }
}

function isForSeveral({ mode }: Room): boolean {
  return mode === LinkMicRoomMode.MULTI_HOST;
}

function isIn({ members }: Room, user: string): boolean {
  // Compared with false, so that a stranger, for whom the lookup gives undefined, does not count
  // as present.
  return members.get(user)?.isAway === false;
}

function presentIn(room: Room, except?: string): string[] {
  return [...room.members.keys()].filter((user) => user !== except && isIn(room, user));
}

function about(room: Room, user: string): Pick<RoomEvent, "userId" | "ext"> {
  const record = room.records.get(user);
  // Without a stored record ext is left out altogether.
  return { userId: user, ...(record && { ext: JSON.stringify(record) }) };
}

function freeSeat({ members }: Room, wanted: number): number {
  // Seats kept for absent members count as taken. With 0 and 1 taken, a wish for 0 ends at 2; the
  // owner's -1 is never in the way, as wishes start at 0.
  const taken = new Set([...members.values()].map(({ seat }) => seat));
  let seat = wanted;
  while (taken.has(seat)) seat++;
  return seat;
}

/** Everybody has a column of the others: the room's owner comes first, the rest move up round oneself. */
function seatFor(room: Room, viewer: string, other: string): number {
  const seat = room.members.get(other)?.seat ?? 0;
  // The owner sees the seats as they are stored, since he has no column of his own among them.
  if (viewer === room.owner) return seat;
  if (other === room.owner) return 0;
  // With B, C and D on 0, 1 and 2, D sees A at 0, B at 1 and C at 2, while B sees C at 1 and D at
  // 2. Moving up those below the viewer fills the gap that he himself leaves, so no two share a
  // place.
  return seat < (room.members.get(viewer)?.seat ?? 0) ? seat + 1 : seat;
}

/**
 * The viewer is not among the guests; his own mute state stands beside them.
 */
function stateFor(room: Room, user: string): RoomState {
  return {
    channel: room.id,
    type: room.type,
    mode: room.mode,
    muted: room.members.get(user)?.muted ?? false,
    guests: presentIn(room, user).map((other) => ({
      user: other,
      seat: seatFor(room, user, other),
      muted: room.members.get(other)?.muted ?? false,
    })),
  };
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Bad text does not stop a room from opening; the calls from it just carry no config.
    return undefined;
  }
}
