import { isSameString } from "#common/text.ts";
import { GiftLevel } from "#streaming/state/giftKinds.ts";

/** Which gift plays next; pure. */

export interface Gift {
  readonly giftId?: string;
  readonly transactionId?: string;
  readonly giftLevel?: number;
  /** Address of its film. */
  readonly animationMp4?: string;
  readonly giftName?: string;
  readonly nickName?: string;
  readonly giftCount?: number;
  readonly faceGift?: unknown;
  readonly faceGiftUrl?: string;
  /** When it came, in milliseconds. */
  readonly buildTime: number;
  readonly messageId: string;
}

export interface Waiting {
  readonly gifts: readonly Gift[];
  /** Messages whose gift was played. */
  readonly played: readonly string[];
}

/** The oldest gives way. */
export const withLimit = <Item>(list: readonly Item[], item: Item, limit: number): Item[] => [
  ...(list.length > limit ? list.slice(1) : list),
  item,
];

export const isSameGift = (one: Gift, other: Gift): boolean =>
  one.giftId === other.giftId && one.transactionId === other.transactionId;

const rank = ({ giftLevel }: Gift): number =>
  isSameString(giftLevel, GiftLevel.CEILING_LEVEL)
    ? 0
    : isSameString(giftLevel, GiftLevel.HIGH_LEVEL)
      ? 1
      : 2;

/** Behind those of its own level. */
export function enqueued(waiting: readonly Gift[], gift: Gift, limit: number): readonly Gift[] {
  if (!gift.giftId || !gift.transactionId) return waiting;
  if (waiting.some((other) => isSameGift(other, gift))) return waiting;
  const level = waiting.filter((other) => rank(other) === rank(gift));
  const others = waiting.filter((other) => rank(other) !== rank(gift));
  return [...others, ...withLimit(level, gift, limit)];
}

/**
 * The next gift to play, by level and then by time, and what waits behind it. What was played, has no film
 * or waited too long is left out; those of the highest level are never too late.
 */
export function nextGift(
  { gifts, played }: Waiting,
  now: number,
  validity: number,
): { gift: Gift | undefined; rest: readonly Gift[] } {
  const inTurn = gifts.toSorted((one, other) => rank(one) - rank(other));
  const at = inTurn.findIndex(
    (gift) =>
      gift.animationMp4 &&
      !played.includes(gift.messageId) &&
      (rank(gift) === 0 || now - gift.buildTime <= validity),
  );
  return at < 0 ? { gift: undefined, rest: [] } : { gift: inTurn[at], rest: inTurn.slice(at + 1) };
}
