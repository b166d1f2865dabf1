import { expect, test } from "vitest";

import { cardAddress } from "#streaming/direction/goods/cardAddress.ts";

test("a card's page learns the live", () => {
  const cases: [string, string | undefined, string][] = [
    ["https://a.b/x?live={liveId}", "7", "https://a.b/x?live=7"],
    ["https://a.b/{liveId}", "7", "https://a.b/7?bizType=3&liveId=7"],
    ["https://a.b/x", undefined, "https://a.b/x?bizType=3&liveId="],
  ];
  for (const [address, liveId, expected] of cases)
    expect(cardAddress({ type: 3, zdvJumpUrl: address }, liveId)).toBe(expected);
});
