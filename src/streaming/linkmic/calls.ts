/*
 * Keeps the state of the host's calls between happenings and runs `callStep` on it. `callHappened`
 * takes a happening, `now` gathers a snapshot of the stores and the running programme, and the
 * resulting step is applied: state, toasts, then orders. Orders go to the function that
 * `serveCalls` was last given.
 */
import { LinkMicType, type RoomEvent } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import type { IncomingCall } from "#platform/media/programme/call.ts";
import { isValidJson, safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  type CallHappening,
  type CallNow,
  type CallOrder,
  callStep,
  noWish,
} from "#streaming/linkmic/callStep.ts";
import { getLinkMicUnavailableReason, refusalCodes } from "#streaming/linkmic/unavailableReason.ts";
import { running } from "#streaming/sdk/programme.ts";
import { ownId } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

let state = noWish;
/**
 * Until `serveCalls` has run, orders are dropped, though the state still moves on.
 */
let carryOut: (order: CallOrder) => void = () => {};

/** Who carries out what follows. */
export function serveCalls(hands: (order: CallOrder) => void): void {
  carryOut = hands;
}

/** Whoever knows of something that has to do with the host's calls says it here. */
export function callHappened(happening: CallHappening): void {
  const step = callStep(state, happening, now());
  rendererLogger.info(
    "[linkmic]",
    happening.what,
    step.orders.map((order) => order.do),
  );
  // Stored before the orders go out: if one reports a happening at once, its wish is compared with
  // the new press.
  state = step.state;
  for (const { kind, text, ...time } of step.tell) toast[kind](text, time);
  for (const order of step.orders) carryOut(order);
}

/**
 * `waiting` leaves out the asked call: `end` clears `asked` and rings whoever waits, so the call
 * just ended would ring again.
 */
function now(): CallNow {
  const { streaming } = rootStore();
  const { word, call } = running();
  const { type, asked, contestRoom } = call.notes;
  const refusal = getLinkMicUnavailableReason(streaming);
  return {
    word,
    self: ownId(),
    room: call.room,
    type,
    asked,
    waiting: call.room.ringing
      .filter((event) => event.channel_id !== asked?.channel)
      .map(incomingCall),
    isDirecting: streaming.isInDirectorMode,
    hasContestRoom: textOf(contestRoom) !== "",
    obstacle: getLinkMicUnavailableReason(streaming, true),
    refusal: refusal === undefined ? undefined : { text: refusal, code: refusalCodes[refusal] },
  };
}

/** As a caller's program tells of it: texts, never trusted to be more. */
export const incomingCall = ({
  userId = "",
  channel_id: channel = "",
  linkType = LinkMicType.BB,
  ext,
}: RoomEvent): IncomingCall => ({ userId, channel, linkType, ext: recordIn(ext) });

/**
 * Text that fails the JSON check gives an empty record, so `ring` can still look up a nickname.
 */
export const recordIn = (ext: string | undefined): IncomingCall["ext"] =>
  isValidJson(ext) ? (safeJsonParse(ext) as IncomingCall["ext"]) : {};
