import { expect, test } from "vitest";

import { LinkMicType } from "#common/linkmic.ts";
import { type IncomingCall, noCall } from "#platform/media/programme/call.ts";
import {
  type CallHappening,
  type CallNow,
  type CallOrder,
  callStep,
  type Choice,
  noWish,
} from "#streaming/linkmic/callStep.ts";
import { HangupCode } from "#streaming/state/callStates.ts";

const { BB, BB_PK, BB_MULTI, BB_MULTI_PK } = LinkMicType;
const { room } = noCall;

const onAir: CallNow = {
  word: { number: 1, live: "7" },
  self: "m",
  room,
  type: undefined,
  asked: undefined,
  waiting: [],
  isDirecting: false,
  hasContestRoom: false,
  obstacle: undefined,
  refusal: undefined,
};
const left: CallNow = { ...onAir, word: { number: 2 } };
const ending: CallNow = { ...onAir, word: { number: 1, live: "7", isEnding: true } };
const nextLive: CallNow = { ...onAir, word: { number: 3, live: "8" } };
const directing: CallNow = { ...onAir, isDirecting: true };

const callOf = (userId: string, linkType: LinkMicType = BB, channel = userId): IncomingCall => ({
  userId,
  channel,
  linkType,
  ext: { nickName: userId },
});
const ringing = (call: IncomingCall): Partial<CallNow> => ({ asked: call });
/** He calls these; who has come is his guest. */
const calls = (invited: string[], type: LinkMicType = BB, guests: string[] = []): CallNow => ({
  ...onAir,
  type,
  room: {
    ...room,
    isInRoom: true,
    invited,
    guests: guests.map((user, seat) => ({ user, seat, muted: false })),
  },
});

const choice = (userId: string, type: LinkMicType = BB): Choice => ({
  type,
  info: { userId },
  ...((type === BB_MULTI || type === BB_MULTI_PK) && {
    place: { targetIndex: 0, entryInfo: { config: "{}", parsedConfig: {} } },
  }),
});
const chooses = (userId: string, type?: LinkMicType): CallHappening => ({
  what: "chosen",
  choice: choice(userId, type),
});
const rings = (...of: Parameters<typeof callOf>): CallHappening => ({
  what: "rings",
  call: callOf(...of),
});
const accepts: CallHappening = { what: "answered", accept: true };
const missed = (user: string): CallHappening => ({
  what: "missed",
  user,
  code: HangupCode.E_HANGUP_CODE_REMOTE_REJECT,
  tell: `${user}已拒绝`,
});
/** The service or the picture is ready for what was ordered last. */
type Answer = "is ready";

type Entry = readonly [CallNow, CallHappening | Answer];

/** All that is ordered and told, in turn. */
function run(entries: readonly Entry[]): string[] {
  let state = noWish;
  let last: CallOrder | undefined;
  return entries.flatMap(([now, happening]) => {
    const step = callStep(state, happening === "is ready" ? answerTo(last) : happening, now);
    state = step.state;
    last = step.orders.find((order) => awaited.includes(order.do)) ?? last;
    return [...step.orders.map(named), ...step.tell.map(({ text }) => text)];
  });
}

const awaited: readonly CallOrder["do"][] = ["prepare", "showOnePicture", "joinContest"];

function answerTo(order: CallOrder | undefined): CallHappening {
  if (order?.do === "prepare") {
    const made = order.choice.place ? { contestRoom: "1" } : { contest: { pkId: 5 } };
    return { ...order, what: "prepared", made };
  }
  if (order?.do === "showOnePicture") return { ...order, what: "ready", step: "picture" };
  if (order?.do === "joinContest") return { ...order, what: "ready", step: "contest" };
  throw new Error(`"${order?.do}" has no answer`);
}

function named(order: CallOrder): string {
  if (order.do === "call") return `call ${order.choice.info.userId}`;
  if (order.do === "refuse") return `refuse ${order.call.userId}: ${order.reason}`;
  if (order.do === "take" || order.do === "ask") return `${order.do} ${order.call.userId}`;
  return order.do;
}

test.each<[string, readonly Entry[], string[]]>([
  // a slow service
  ["he calls somebody", [[onAir, chooses("x")]], ["call x"]],
  [
    "a contest is made before he calls",
    [
      [onAir, chooses("x", BB_PK)],
      [onAir, "is ready"],
    ],
    ["prepare", "call x"],
  ],
  ...(
    [
      ["has left the air", left],
      ["has said that his live ends", ending],
      ["is in his next live", nextLive],
      ["is in another call", calls([], BB, ["y"])],
    ] as const
  ).map(([what, now]): [string, readonly Entry[], string[]] => [
    `a contest that is made when he ${what} rings nobody`,
    [
      [onAir, chooses("x", BB_PK)],
      [now, "is ready"],
    ],
    ["prepare", "dropContest"],
  ]),
  [
    "a room for contests that is made when he has left rings nobody",
    [
      [onAir, chooses("x", BB_MULTI_PK)],
      [left, "is ready"],
    ],
    ["prepare"],
  ],
  [
    "he has hung up another call since",
    [
      [onAir, chooses("x", BB_PK)],
      [onAir, { what: "hungUp", code: HangupCode.E_HANGUP_CODE_ALL_BY_SELF }],
      [onAir, "is ready"],
    ],
    ["prepare", "end", "dropContest"],
  ],
  [
    "he is in a call, and chooses another one",
    [[calls([], BB, ["x"]), chooses("y")]],
    ["reportRefusal", "已经在直播中"],
  ],
  ["he invites one more", [[calls([], BB_MULTI, ["x"]), chooses("y", BB_MULTI)]], ["call y"]],

  // who rings
  ["somebody rings", [[onAir, rings("x")]], ["ask x"]],
  [
    "he calls another one instead",
    [[{ ...onAir, ...ringing(callOf("x")) }, chooses("y")]],
    ["refuse x: linked", "call y"],
  ],
  [
    "he calls the very same",
    [[{ ...onAir, ...ringing(callOf("x")) }, chooses("x")]],
    ["ask x", "take x"],
  ],
  [
    "a third one rings",
    [[{ ...onAir, ...ringing(callOf("x")) }, rings("y")]],
    ["refuse y: linked", "正在连线中，已自动拒绝y的连线邀请"],
  ],
  [
    "off the air",
    [[{ ...left, refusal: { text: "要先推流才能开始连麦", code: "notStreaming" } }, rings("x")]],
    ["refuse x: notStreaming", "要先推流才能开始连麦"],
  ],

  // an answer is for the call that he has answered
  [
    "he answers in director mode",
    [
      [{ ...directing, ...ringing(callOf("x")) }, accepts],
      [{ ...onAir, ...ringing(callOf("x")) }, "is ready"],
    ],
    ["ask x", "showOnePicture", "已自动切换至普通模式", "take x"],
  ],
  ...(
    [
      ["the caller has gone", onAir],
      ["another one rings", { ...onAir, ...ringing(callOf("y")) }],
      ["the same one rings anew", { ...onAir, ...ringing(callOf("x", BB, "2")) }],
      ["he has left the air", { ...left, ...ringing(callOf("x")) }],
    ] as const
  ).map(([what, now]): [string, readonly Entry[], string[]] => [
    `${what} when the picture has changed`,
    [
      [{ ...directing, ...ringing(callOf("x")) }, accepts],
      [now, "is ready"],
    ],
    ["ask x", "showOnePicture", "已自动切换至普通模式"],
  ]),
  [
    "he takes part in a contest once the service has heard of it",
    [
      [{ ...onAir, ...ringing(callOf("x", BB_PK)) }, accepts],
      [{ ...onAir, ...ringing(callOf("x", BB_PK)) }, "is ready"],
    ],
    ["ask x", "joinContest", "take x"],
  ],

  // calls that cross: "m" is between "a" and "x"
  ["who comes later takes his", [[calls(["x"]), rings("x")]], []],
  ["who comes first is taken", [[calls(["a"]), rings("a")]], ["ask a", "take a"]],
  ["for another kind of call he is asked", [[calls(["a"]), rings("a", BB_PK)]], ["end", "ask a"]],
  [
    "of whom he calls another one calls him",
    [[calls(["x"]), rings("a")]],
    ["refuse a: linked", "正在连线中，已自动拒绝a的连线邀请"],
  ],
  [
    "with others in his room he goes nowhere",
    [[calls(["a"], BB_MULTI, ["y"]), rings("a", BB_MULTI)]],
    ["refuse a: linked", "正在连线中，已自动拒绝a的连线邀请"],
  ],
  [
    "the other one has refused him before he called",
    [[{ ...calls([]), waiting: [callOf("x")] }, missed("x")]],
    ["ask x", "take x"],
  ],
  [
    "the same with others in his room",
    [[{ ...calls([], BB_MULTI, ["y"]), waiting: [callOf("x", BB_MULTI)] }, missed("x")]],
    ["refuse x: linked", "x已拒绝", "正在连线中，已自动拒绝x的连线邀请"],
  ],
  [
    "the other one calls for something else",
    [[{ ...calls([]), waiting: [callOf("x", BB_PK)] }, missed("x")]],
    ["end", "ask x", "x已拒绝"],
  ],
  ["he is refused", [[calls([]), missed("x")]], ["end", "x已拒绝"]],
  ["one of several refuses", [[calls([], BB_MULTI), missed("x")]], ["x已拒绝"]],
])("%s", (_, entries, said) => {
  expect(run(entries)).toEqual(said);
});

test("he goes back to his room by the word that he gives with it, and only on the air", () => {
  const kept = { channel: "1", type: BB_MULTI, record: {}, isHost: true, config: "{}" };
  const back = (now: CallNow) => callStep(noWish, { what: "returns", room: kept }, now).orders;
  expect([onAir, left, calls([])].map((now) => back(now).length)).toEqual([1, 0, 0]);
});
