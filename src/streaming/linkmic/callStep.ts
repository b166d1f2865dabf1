import type { PkGame } from "#common/contests.ts";
import {
  type ChosenPeer,
  LinkMicType,
  type MultiLinkEntry,
  type PkScoreType,
} from "#common/linkmic.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { CallRoom, IncomingCall } from "#platform/media/programme/call.ts";
import { type HostWord, mayMeet } from "#platform/media/programme/running.ts";
import { HangupCode, isForSeveral } from "#streaming/state/callStates.ts";

/**
 * How a host gets into a call and out of it, as plain rules: what happened goes in; the next state, words for him and
 * orders come out. Nothing else in the page opens, joins or ends a room. The call itself is main's record; each
 * order that lets others see him rests on the word that he had given when he wished for it.
 */
export interface CallState {
  /** Counts what he has begun: what the service answers to something earlier comes too late. */
  readonly press: number;
}

export const noWish: CallState = { press: 0 };

/** Whom he has chosen to call, and for what. */
export interface Choice {
  readonly type: LinkMicType;
  readonly info: ChosenPeer;
  /** How he was found. */
  readonly source?: string | undefined;
  readonly pkTheme?: string | undefined;
  readonly pkType?: PkScoreType | undefined;
  /** In a room for several. */
  readonly place?: { readonly targetIndex: number; readonly entryInfo: MultiLinkEntry };
}

/** By the service, for a call that needs it: a contest of two, or a room for contests of several. */
export type Made = { readonly contest: PkGame } | { readonly contestRoom: string };

/** What he wished for, and when. */
export interface Wish {
  readonly press: number;
  /** The number of the word on which it rests. */
  readonly word: number;
}

/** A room that has outlived the program or its line. */
export interface KeptRoom {
  readonly channel: string;
  readonly type: LinkMicType;
  readonly record: object;
  readonly isHost: boolean;
  readonly config: string;
  readonly contestRoom?: string;
}

/** What the record, the service and the workbench say. */
export interface CallNow {
  readonly word: HostWord;
  readonly self: string;
  readonly room: CallRoom;
  /** Of the call that he is in or has begun. */
  readonly type: LinkMicType | undefined;
  /** The call about which he is asked, or which he has taken. */
  readonly asked: IncomingCall | undefined;
  /** Those who ring without his being asked: they are calling each other. */
  readonly waiting: readonly IncomingCall[];
  readonly isDirecting: boolean;
  /** The service has a room for contests of several. */
  readonly hasContestRoom: boolean;
  /** Why he can call nobody now. */
  readonly obstacle: string | undefined;
  /** Why nobody can call him, for him and as the caller's program knows it. */
  readonly refusal: { readonly text: string; readonly code: string | undefined } | undefined;
}

export type CallHappening =
  | { what: "chosen"; choice: Choice }
  /** Without anything `made` the service could not. */
  | { what: "prepared"; choice: Choice; wish: Wish; made: Made | undefined }
  | { what: "rings"; call: IncomingCall }
  | { what: "answered"; accept: boolean; reason?: string }
  /** The picture and the service are ready for the call that he has taken. */
  | { what: "ready"; call: IncomingCall; wish: Wish; step: "picture" | "contest"; times?: object }
  /** Whom he has called does not come. */
  | { what: "missed"; user: string; code: HangupCode; tell: string }
  | { what: "guestLeft" }
  /** The others have ended it, or main has. */
  | { what: "over"; tell?: Words | undefined }
  | { what: "hungUp"; code: HangupCode }
  | { what: "returns"; room: KeptRoom };

export type CallOrder =
  /** The service is asked for what the call needs. */
  | { do: "prepare"; choice: Choice; wish: Wish }
  /** Into a room that is opened unless he is in it. */
  | { do: "call"; choice: Choice; word: number; made?: Made | undefined }
  | { do: "dropContest"; contest: PkGame }
  | { do: "reportRefusal"; choice: Choice; reason: string }
  | { do: "ask"; call: IncomingCall }
  | { do: "refuse"; call: IncomingCall; reason: string | undefined }
  /** The director's two pictures become one. */
  | { do: "showOnePicture"; call: IncomingCall; wish: Wish }
  /** The service hears that he takes part. */
  | { do: "joinContest"; call: IncomingCall; wish: Wish }
  | { do: "take"; call: IncomingCall; word: number; times?: object | undefined }
  | { do: "end"; code: HangupCode }
  | { do: "goBack"; room: KeptRoom; word: number };

export interface CallStep {
  readonly state: CallState;
  readonly tell: readonly { kind: "success" | "info" | "error"; text: string; seconds?: number }[];
  readonly orders: readonly CallOrder[];
}

const NOT_WHILE_DIRECTING = "导播模式下不能进行连麦，请切换至普通模式";
const { E_HANGUP_CODE_BY_SELF: BY_SELF, E_HANGUP_CODE_IN_INVITE: IN_INVITE } = HangupCode;
const alone = { isInRoom: false, guests: [], invited: [] } as const;

export function callStep(state: CallState, happening: CallHappening, now: CallNow): CallStep {
  const stay = (...orders: CallOrder[]): CallStep => ({ state, tell: [], orders });
  const { room, asked } = now;
  const holds = ({ press, word }: Wish) => press === state.press && mayMeet(now.word, word);

  switch (happening.what) {
    case "chosen":
      return choose(state, happening.choice, now);

    case "prepared": {
      const { choice, wish, made } = happening;
      const isWanted = holds(wish) && (choice.place !== undefined || !room.isInRoom);
      if (made && isWanted) return stay(...calling(choice, wish.word, now, made));
      return made && "contest" in made ? stay({ do: "dropContest", ...made }) : stay();
    }

    case "rings":
      return ring(state, happening.call, now);

    case "answered":
      if (!asked) return stay(); // the caller has hung up
      if (happening.accept) return asked.isTaken ? stay() : take(state, asked, now);
      return {
        state: { press: state.press + 1 },
        tell: [],
        orders: [{ do: "refuse", call: asked, reason: happening.reason ?? "manual" }],
      };

    case "ready": {
      const { call, wish, step, times } = happening;
      if (!holds(wish) || asked?.channel !== call.channel) return stay(); // another one may ring by now
      return stay(...taking(call, wish, step === "contest", times));
    }

    case "missed": {
      const { user, code, tell } = happening;
      const his = now.waiting.find(({ userId }) => userId === user);
      // each has called the other, and this one's call was refused for it
      if (his?.linkType === now.type && isFree(room)) return take(state, his!, now);
      return end(state, isForSeveral(now.type) ? undefined : code, now, {
        kind: "info",
        text: tell,
      });
    }

    case "guestLeft":
      return isForSeveral(now.type) ? stay() : end(state, BY_SELF, now);

    case "over":
      return end(state, BY_SELF, now, happening.tell);

    case "hungUp":
      return end({ press: state.press + 1 }, happening.code, now);

    case "returns":
      break;
  }
  const word = now.word.number;
  return !room.isInRoom && mayMeet(now.word, word)
    ? stay({ do: "goBack", room: happening.room, word })
    : stay();
}

export type Words = CallStep["tell"][number];

/** Nobody but that one is in his call, or called. */
const isFree = ({ guests, invited }: CallRoom, except?: string): boolean =>
  guests.length === 0 && invited.every((user) => user === except);

function choose(state: CallState, choice: Choice, now: CallNow): CallStep {
  const { type, info, place } = choice;
  const { room, asked } = now;
  // he rings here already: his call was on its way when the host chose him
  if (asked && isSameString(asked.userId, info.userId) && asked.linkType === type)
    return take(state, asked, now);
  const obstacle =
    !place && room.isInRoom ? "已经在直播中" : now.isDirecting ? NOT_WHILE_DIRECTING : now.obstacle;
  if (obstacle !== undefined)
    return {
      state,
      tell: [{ kind: "error", text: obstacle }],
      orders: [{ do: "reportRefusal", choice, reason: obstacle }],
    };
  const wish = { press: place ? state.press : state.press + 1, word: now.word.number };
  const isReady =
    type === LinkMicType.BB_MULTI_PK ? now.hasContestRoom : type !== LinkMicType.BB_PK;
  return {
    state: { press: wish.press },
    tell: [],
    orders: isReady ? calling(choice, wish.word, now) : [{ do: "prepare", choice, wish }],
  };
}

function calling(choice: Choice, word: number, now: CallNow, made?: Made): CallOrder[] {
  const { asked, room } = now;
  return [
    ...(asked && !room.isInRoom ? [{ do: "refuse", call: asked, reason: "linked" } as const] : []),
    { do: "call", choice, word, made },
  ];
}

function ring(state: CallState, call: IncomingCall, now: CallNow): CallStep {
  const { room, asked, self, type } = now;
  const user = call.userId;
  const stay = { state, tell: [], orders: [] };
  if (asked?.channel === call.channel) return stay; // a new page may hear of it twice
  if (room.guests.some((guest) => guest.user === user)) return stay; // he has taken this host's call meanwhile
  if (room.invited.includes(user)) {
    // they call each other: both keep the call of the one whose id comes first, and he need not answer
    if (self < user) return stay;
    if (isFree(room, user)) {
      if (call.linkType === type) return take(state, call, now);
      // he is asked: it is a call of another kind
      const next = question(state, call, now);
      return { ...next, orders: [{ do: "end", code: IN_INVITE }, ...next.orders] };
    }
  }
  if (!asked && !room.isInRoom) return question(state, call, now);
  const text = `正在连线中，已自动拒绝${textOf(call.ext["nickName"])}的连线邀请`;
  return {
    state,
    tell: [{ kind: "error", text }],
    orders: [{ do: "refuse", call, reason: "linked" }],
  };
}

function question(state: CallState, call: IncomingCall, now: CallNow): CallStep {
  const { isDirecting, refusal } = now;
  const text = "导播模式不支持连麦，接受后自动切成连麦布局";
  const tell: Words[] = isDirecting ? [{ kind: "error", text, seconds: 5 }] : [];
  if (!refusal) return { state, tell, orders: [{ do: "ask", call }] };
  return {
    state,
    tell: [...tell, { kind: "error", text: refusal.text }],
    orders: [{ do: "refuse", call, reason: refusal.code }],
  };
}

function take({ press }: CallState, call: IncomingCall, now: CallNow): CallStep {
  const wish = { press: press + 1, word: now.word.number };
  const taken = { ...call, isTaken: true };
  const state = { press: wish.press };
  const hide: CallOrder = { do: "ask", call: taken };
  if (!now.isDirecting) return { state, tell: [], orders: [hide, ...taking(taken, wish, false)] };
  return {
    state,
    tell: [{ kind: "info", text: "已自动切换至普通模式" }],
    orders: [hide, { do: "showOnePicture", call: taken, wish }],
  };
}

function taking(call: IncomingCall, wish: Wish, isInContest: boolean, times?: object): CallOrder[] {
  return call.linkType === LinkMicType.BB_PK && !isInContest
    ? [{ do: "joinContest", call, wish }]
    : [{ do: "take", call, word: wish.word, times }];
}

/** Who has rung in vain because they were calling each other is heard now. */
function end(
  state: CallState,
  code: HangupCode | undefined,
  now: CallNow,
  words?: Words,
): CallStep {
  const after =
    code === undefined ? now : { ...now, room: { ...now.room, ...alone }, asked: undefined };
  const first: CallStep = {
    state,
    tell: words ? [words] : [],
    orders: code === undefined ? [] : [{ do: "end", code }],
  };
  return now.waiting.reduce((step, call) => {
    const asked = step.orders.find((order) => order.do === "ask")?.call;
    const next = ring(step.state, call, { ...after, ...(asked && { asked }) });
    return {
      state: next.state,
      tell: [...step.tell, ...next.tell],
      orders: [...step.orders, ...next.orders],
    };
  }, first);
}
