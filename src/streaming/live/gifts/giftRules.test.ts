import { expect, test } from "vitest";

import { enqueued, type Gift, nextGift } from "#streaming/live/gifts/giftRules.ts";

const gift = (id: string, giftLevel: number, buildTime = 0, film = "film"): Gift => ({
  giftId: id,
  transactionId: id,
  giftLevel,
  animationMp4: film,
  buildTime,
  messageId: id,
});

/** In which order gifts play that came in this order. */
function order(gifts: readonly Gift[], { now = 0, played = [] as string[], limit = 500 } = {}) {
  let waiting: readonly Gift[] = [];
  for (const one of gifts) waiting = enqueued(waiting, one, limit);
  const names: string[] = [];
  for (;;) {
    const next = nextGift({ gifts: waiting, played }, now, 60_000);
    if (!next.gift) return names.join(" ");
    names.push(next.gift.messageId);
    waiting = next.rest;
  }
}

test.each([
  [
    "by level, then by time",
    [gift("c", 3), gift("b", 2), gift("a", 1), gift("d", 3)],
    {},
    "a b c d",
  ],
  ["once each", [gift("a", 3), gift("a", 3), gift("b", 3)], { played: ["b"] }, "a"],
  ["late only at the highest level", [gift("a", 1), gift("b", 2)], { now: 600_000 }, "a"],
  ["past one without a film", [gift("a", 3, 0, ""), gift("b", 3)], {}, "b"],
  ["with a limit for each level", [1, 2, 3, 4].map((n) => gift(`${n}`, 3)), { limit: 2 }, "2 3 4"],
])("gifts play %s", (_name, gifts, options, expected) => {
  expect(order(gifts, options)).toBe(expected);
});
