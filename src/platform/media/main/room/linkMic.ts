import { isDeepStrictEqual } from "node:util";

import {
  type CallRecord,
  LinkMicErrorCode,
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
  type RoomEvent,
  type RoomGuest,
  type RoomReply,
  type RoomRequest,
  type RoomState,
} from "#common/linkmic.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { RoomLine } from "#platform/media/main/room/roomLine.ts";
import { type CallRoom, noCall } from "#platform/media/programme/call.ts";
import { type HostWord, mayMeet } from "#platform/media/programme/running.ts";
import type {
  EngineRoom,
  LinkMicOutcome,
  LinkMicRequest,
  MediaEvent,
} from "#platform/media/protocol.ts";

export interface LinkMicTools {
  readonly line: RoomLine;
  /** For the record that pages have of the call. */
  note(room: CallRoom): void;
  tell(event: MediaEvent): void;
  /** The engine connects to whom it finds in there, and to nobody else. */
  showEngine(room: EngineRoom | undefined): void;
  /** The host's newest one. */
  word(): HostWord;
  /** What another host's engine says to this one. */
  handOn(user: string, words: unknown): void;
  log(text: string): void;
}

const { SUCCESS, ROOM_NOT_INIT, IS_IN_LINKING, INIT_ROOM_FAILED } = LinkMicErrorCode;
const { STREAM_HAS_EXISTED, USER_IS_NOT_IN_ROOM, CHANNEL_ID_IS_EMPTY } = LinkMicErrorCode;
/** What a page reads as "already invited". */
const ALREADY_INVITED = 1;
/** The service has told the other one by then that this host has gone. */
const PATIENCE = 5000;

type Answers = {
  [Name in LinkMicRequest["do"]]: (
    request: Extract<LinkMicRequest, { do: Name }>,
  ) => LinkMicErrorCode;
};

/**
 * The program's own side of the room that its host is in. Pages get their answers at once, from what is
 * known here; the service then carries them out, and what goes wrong with it comes as an event or an error.
 */
export class LinkMic {
  readonly #tools: LinkMicTools;
  #self = "";
  /** A room was begun or a call taken, whether or not the service has said so yet. */
  #isInRoom = false;
  #room: RoomState | undefined;
  /** Of the room, also of one that was there before the program: its line may open later than the host asks. */
  #channel: string | undefined;
  /** Whose call was taken, until the room is there. */
  #caller: string | undefined;
  readonly #invited = new Set<string>();
  /** Calls that wait for the host's answer, by the caller. A page that comes back finds them here. */
  readonly #ringing = new Map<string, RoomEvent>();
  /** Voices that only this host does not want to hear. */
  readonly #unheard = new Set<string>();
  readonly #masks = new Map<string, LinkMicTrackMode>();
  /** Rooms that were left and whose last words may still be on their way. */
  #leaving = 0;
  /** He has hung up, and the service may not have heard of it: the others would wait for minutes. */
  #owesLeave = false;
  #lost: NodeJS.Timeout | undefined;
  /** As pages have it. */
  #noted = noCall.room;

  constructor(tools: LinkMicTools) {
    this.#tools = tools;
    tools.line.on("reply", (reply) => {
      this.#take(reply);
      this.#note();
    });
    tools.line.on("closed", () => {
      // a line can be dead for seconds before it is known: what was said last may never have arrived
      const isUnsure = this.#isInRoom && this.#channel === undefined;
      this.#owesLeave ||= isUnsure || this.#leaving > 0;
      this.#leaving = 0;
      if (isUnsure) this.#hangUp();
      // the service has given them up, and cannot say so any more
      for (const call of this.#ringing.values())
        this.#take({ say: "event", event: { ...call, event: LinkMicRoomEvent.REMOTE_HANGUP } });
      clearTimeout(this.#lost);
      this.#lost = setTimeout(() => this.#giveUp(), PATIENCE);
    });
  }

  ask(request: LinkMicRequest): LinkMicOutcome {
    const answer = this.#answers[request.do] as (request: LinkMicRequest) => LinkMicErrorCode;
    const code = answer(request);
    this.#note();
    if (request.do !== "isInRoom") this.#tools.log(`room: ${request.do} gives ${code}`);
    return { ret: code === SUCCESS, ret_code: code, room: this.#noted };
  }

  /** He leaves the air. Nobody sees him by a call either, and whoever rings need not wait. */
  leaveAir(): void {
    for (const user of this.#ringing.keys()) {
      this.#refuse(user, { reasonCode: "notStreaming" });
      this.#tellEnd(user);
    }
    if (!this.#isInRoom) return;
    const [guest] = this.#room?.guests ?? [];
    this.#leave();
    this.#tellEnd(guest?.user);
  }

  /** An engine's words go to the host that they are for. */
  say(user: string, words: unknown): void {
    this.#send({ say: "words", user, words });
  }

  /** The others need not wait until they miss this program. */
  close(): void {
    clearTimeout(this.#lost);
    if (this.#isInRoom) this.#send({ say: "leave" });
    this.#tools.line.close();
  }

  /** For an engine that starts. */
  get engineRoom(): EngineRoom | undefined {
    const room = this.#room;
    if (!room || !this.#isInRoom) return undefined;
    return {
      self: this.#self,
      isMuted: room.muted,
      relay: room.relay,
      guests: inRows(room).map(({ user, muted }) => {
        const mask = this.#masks.get(user) ?? LinkMicTrackMode.VOICE_VIDEO;
        const { VIDEO_ONLY, VOICE_ONLY, NO_VOICE_VIDEO } = LinkMicTrackMode;
        const isSilent = muted || this.#unheard.has(user) || mask === VIDEO_ONLY;
        return {
          user,
          isHeard: !isSilent && mask !== NO_VOICE_VIDEO,
          isSeen: mask !== VOICE_ONLY && mask !== NO_VOICE_VIDEO,
        };
      }),
    };
  }

  readonly #answers: Answers = {
    isInRoom: () => (this.#isInRoom ? SUCCESS : ROOM_NOT_INIT),
    open: ({ type, mode, config, word }) => {
      if (this.#isInRoom) return IS_IN_LINKING;
      if (!mayMeet(this.#tools.word(), word)) return INIT_ROOM_FAILED;
      if (!this.#send({ say: "open", type, mode, config })) return INIT_ROOM_FAILED;
      this.#begin();
      return SUCCESS;
    },
    invite: ({ user, record, word }) => {
      if (!this.#isInRoom || !mayMeet(this.#tools.word(), word)) return ROOM_NOT_INIT;
      if (this.#invited.has(user) || this.#guest(user)) return ALREADY_INVITED;
      if (this.#send({ say: "invite", user, record })) this.#invited.add(user);
      else this.#fail(LinkMicErrorCode.INVITE_REMOTE_FAILED, user);
      return SUCCESS;
    },
    cancel: ({ user }) => {
      if (!this.#invited.delete(user)) return USER_IS_NOT_IN_ROOM;
      this.#send({ say: "cancel", user });
      return SUCCESS;
    },
    refuse: ({ user, record }) => {
      this.#refuse(user, record);
      return SUCCESS;
    },
    accept: ({ user, channel, record, word }) => {
      if (!mayMeet(this.#tools.word(), word)) return ROOM_NOT_INIT;
      if (this.#ringing.get(user)?.channel_id !== channel) return USER_IS_NOT_IN_ROOM;
      this.#ringing.delete(user);
      if (this.#isInRoom) this.#leave();
      if (this.#send({ say: "answer", user, accept: true, record })) {
        this.#begin();
        this.#caller = user;
      } else this.#fail(LinkMicErrorCode.ANSWER_REMOTE_FAILED, user);
      return SUCCESS;
    },
    muteSelf: ({ muted }) => {
      const isSaid = this.#isInRoom && this.#send({ say: "mute", user: this.#self, muted });
      return isSaid ? SUCCESS : ROOM_NOT_INIT;
    },
    mute: ({ user, muted, isOnlyHere }) => {
      if (!this.#guest(user)) return USER_IS_NOT_IN_ROOM;
      if (!isOnlyHere)
        return this.#send({ say: "mute", user, muted }) ? SUCCESS : USER_IS_NOT_IN_ROOM;
      if (muted) this.#unheard.add(user);
      else this.#unheard.delete(user);
      this.#tools.showEngine(this.engineRoom);
      return SUCCESS;
    },
    kick: ({ user }) => {
      if (!this.#invited.delete(user) && !this.#guest(user)) return USER_IS_NOT_IN_ROOM;
      return this.#send({ say: "kick", user }) ? SUCCESS : USER_IS_NOT_IN_ROOM;
    },
    leave: () => {
      if (!this.#isInRoom) return ROOM_NOT_INIT;
      this.#leave();
      return SUCCESS;
    },
    back: ({ channel, word }) => {
      if (!channel) return CHANNEL_ID_IS_EMPTY;
      if (!mayMeet(this.#tools.word(), word)) return ROOM_NOT_INIT;
      this.#owesLeave = false;
      this.#begin();
      this.#channel = channel;
      this.#send({ say: "back", channel });
      return SUCCESS;
    },
    mask: ({ user, mask }) => {
      if (!this.#guest(user)) return USER_IS_NOT_IN_ROOM;
      this.#masks.set(user, mask);
      this.#tools.showEngine(this.engineRoom);
      return SUCCESS;
    },
  };

  #send(request: RoomRequest): boolean {
    return this.#tools.line.send(request);
  }

  #guest(user: string) {
    return this.#room?.guests.find((guest) => guest.user === user);
  }

  #begin(): void {
    this.#isInRoom = true;
    this.#room = undefined;
    this.#channel = undefined;
    this.#caller = undefined;
    for (const known of [this.#invited, this.#unheard, this.#masks]) known.clear();
  }

  /** Holds at once, also when the line is broken. */
  #leave(): void {
    this.#sayLeave();
    this.#end();
  }

  #sayLeave(): void {
    this.#owesLeave = !this.#send({ say: "leave" });
    if (!this.#owesLeave) this.#leaving++;
  }

  #refuse(user: string, record: CallRecord): void {
    this.#ringing.delete(user);
    this.#send({ say: "answer", user, accept: false, record });
  }

  /** By his own word, not by that of a guest. */
  #tellEnd(user: string | undefined): void {
    this.#tell({
      event: LinkMicRoomEvent.REMOTE_HANGUP,
      ...(user !== undefined && { userId: user }),
      ext: JSON.stringify({ reasonCode: "notStreaming" }),
    });
  }

  /** Without a line for long: a call of two is over, a room for several waits for its host. */
  #giveUp(): void {
    if (this.#isInRoom && this.#room?.mode !== LinkMicRoomMode.MULTI_HOST) this.#hangUp();
  }

  /** Nobody else can tell the page that its call has ended. */
  #hangUp(): void {
    const [guest] = this.#room?.guests ?? [];
    const channel_id = this.#channel;
    this.#end();
    this.#tell({
      event: LinkMicRoomEvent.REMOTE_HANGUP,
      ...(guest && { userId: guest.user }),
      ...(channel_id !== undefined && { channel_id }),
    });
  }

  #end(): void {
    this.#begin();
    this.#isInRoom = false;
    this.#tools.showEngine(undefined);
  }

  #take(reply: RoomReply): void {
    switch (reply.say) {
      case "welcome": {
        clearTimeout(this.#lost);
        if (this.#owesLeave && reply.user === this.#self) this.#sayLeave();
        this.#owesLeave = false;
        this.#self = reply.user;
        if (this.#channel !== undefined) this.#send({ say: "back", channel: this.#channel });
        return;
      }
      case "words":
        this.#tools.handOn(reply.user, reply.words);
        return;
      case "mediaConfig": {
        const type = NativeCallbackType.RTC_QVRT_MESSAGE;
        this.#tools.tell({ type, owner: "", info: reply.message });
        return;
      }
      case "failed":
        this.#takeFailure(reply);
        return;
      case "event":
        if (this.#concernsHost(reply.event)) this.#hear(reply.event);
        return;
      case "room":
        if (this.#leaving > 0) {
          if (!reply.room) this.#leaving--;
        } else if (reply.room) this.#enter(reply.room);
        else if (this.#room) this.#end();
    }
  }

  #enter(room: RoomState): void {
    if (!this.#isInRoom) return;
    for (const { user, muted } of room.guests)
      if (!muted && this.#guest(user)?.muted) this.#openVoice(user);
    this.#room = room;
    this.#channel = room.channel;
    this.#caller = undefined;
    for (const { user } of room.guests) this.#invited.delete(user);
    this.#tools.showEngine(this.engineRoom);
  }

  /** A mask that was asked for while he was muted holds no longer. */
  #openVoice(user: string): void {
    const mask = this.#masks.get(user);
    const { VIDEO_ONLY, NO_VOICE_VIDEO, VOICE_ONLY } = LinkMicTrackMode;
    if (mask === VIDEO_ONLY) this.#masks.delete(user);
    else if (mask === NO_VOICE_VIDEO) this.#masks.set(user, VOICE_ONLY);
  }

  /** The last words of a room that is being left do not; who rings meanwhile speaks from another one. */
  #concernsHost(event: RoomEvent): boolean {
    const { userId = "" } = event;
    if (event.event === LinkMicRoomEvent.REMOTE_NEW_CALL) {
      this.#ringing.set(userId, event);
      return true;
    }
    const isOfCaller =
      event.event === LinkMicRoomEvent.REMOTE_HANGUP && this.#ringing.delete(userId);
    return (isOfCaller || this.#leaving === 0) && !this.#isOfThird(event);
  }

  /** Who calls a host in a call is refused; that he gives up before he knows must not end that call. */
  #isOfThird({ event, userId, channel_id }: RoomEvent): boolean {
    if (event !== LinkMicRoomEvent.REMOTE_HANGUP || !this.#isInRoom) return false;
    return this.#room ? channel_id !== this.#room.channel : userId !== this.#caller;
  }

  #hear(event: RoomEvent): void {
    const { REMOTE_REFUSE, CALL_TIMEOUT, INVITE_REMOTE_FAILED, GET_CHANNEL_ID } = LinkMicRoomEvent;
    if (event.event === GET_CHANNEL_ID && this.#isInRoom) this.#channel = event.channel_id;
    const ends: readonly LinkMicRoomEvent[] = [REMOTE_REFUSE, CALL_TIMEOUT, INVITE_REMOTE_FAILED];
    if (event.userId && ends.includes(event.event)) this.#invited.delete(event.userId);
    this.#tell(event);
  }

  #note(): void {
    const { change, ...noted } = this.#noted;
    const now = {
      isInRoom: this.#isInRoom,
      channel: this.#channel,
      guests: this.#room?.guests ?? [],
      invited: [...this.#invited],
      ringing: [...this.#ringing.values()],
    };
    if (isDeepStrictEqual(now, noted)) return;
    this.#noted = { ...now, change: change + 1 };
    this.#tools.note(this.#noted);
  }

  /** Whoever hears of it finds the record as it is then. */
  #tell(info: RoomEvent): void {
    this.#note();
    this.#tools.tell({ type: NativeCallbackType.LINKMIC_ROOM_EVENT, owner: "", info });
  }

  #takeFailure({ request, user = "", code }: Extract<RoomReply, { say: "failed" }>): void {
    this.#tools.log(`room: the service refuses "${request}" with ${code}`);
    if (request === "invite" && code !== STREAM_HAS_EXISTED) {
      this.#invited.delete(user);
      this.#fail(LinkMicErrorCode.INVITE_REMOTE_FAILED, user);
    } else if (request === "answer") {
      if (user !== this.#caller) return; // a refusal that nobody waited for any more
      this.#end();
      this.#fail(LinkMicErrorCode.ANSWER_REMOTE_FAILED, user);
    } else if (request === "back") this.#hangUp();
    else if (request === "leave") this.#leaving = Math.max(0, this.#leaving - 1);
  }

  #fail(errorCode: LinkMicErrorCode, userId: string): void {
    const info = { errorCode, errorMsg: "", userId };
    this.#tools.tell({ type: NativeCallbackType.LINKMIC_ERROR, owner: "", info });
  }
}

/** The guests as the host's own window has them beside his picture, from the top. */
function inRows({ type, guests }: RoomState): readonly RoomGuest[] {
  const down = type === LinkMicType.BB_MULTI_PK ? 1 : -1;
  return guests.toSorted((one, other) => down * (one.seat - other.seat));
}
