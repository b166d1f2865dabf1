import { expect, test } from "vitest";

import { TimeStamps } from "#platform/media/main/timeStamps.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";

test("pictures tell now and then when they were made, by the service's clock", () => {
  const stamps = new TimeStamps({ every: 2000, gap: 60_000 });
  const begin = Date.now();
  const told = [0, 1000, 2000].map((later) => {
    const { PICTURE: kind } = PacketKind;
    const picture: Packet = { kind, stream: 0, key: false, time: begin + later, data: Buffer.of() };
    const [words] = /\{.*\}/.exec(String(stamps.mark(picture).data)) ?? [];
    return words && (JSON.parse(words) as { timestamp: number }).timestamp - begin;
  });
  expect(told[0]).toBeCloseTo(60_000, -2);
  expect(told[1]).toBeUndefined();
  expect(told[2]).toBeCloseTo(62_000, -2);
});
