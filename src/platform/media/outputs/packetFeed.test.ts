import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { DelayedFeed, PacketFeed } from "#platform/media/outputs/packetFeed.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const picture = (time: number, key = false): Packet => ({
  kind: PacketKind.PICTURE,
  stream: 0,
  key,
  time,
  data: new Uint8Array(),
});
const format = (width: number, fps = 25): Packet => ({
  ...picture(0),
  kind: PacketKind.FORMAT,
  data: Buffer.from(JSON.stringify({ width, fps })),
});
const times = (feed: PacketFeed) => feed.sinceKeyFrame.map(({ time }) => time);

test("keeps the pictures since the last key frame, and the next engine's after the last one's", () => {
  const feed = new PacketFeed();
  for (const packet of [picture(0, true), picture(40), picture(80, true), picture(120)])
    feed.take(packet);
  expect(times(feed)).toEqual([80, 120]);
  feed.take(picture(110, true));
  expect(times(feed)).toEqual([121]);
});

test("another format is told once and lets go of pictures that need the old one, another rate does not", () => {
  const feed = new PacketFeed();
  const told = vi.fn<() => void>();
  feed.on("format", told);
  for (const packet of [format(720), picture(0, true), format(720), format(720, 15)])
    feed.take(packet);
  expect([told.mock.calls.length, times(feed)]).toEqual([1, [0]]);
  feed.take(format(1080));
  expect([told.mock.calls.length, times(feed)]).toEqual([2, []]);
});

test("a delayed programme is the same, later, its format included", () => {
  const feed = new PacketFeed();
  feed.take(format(720));
  const delayed = new DelayedFeed(feed, 5000);
  feed.take(picture(0, true));
  feed.take(format(1080));
  feed.take(picture(40, true));
  vi.advanceTimersByTime(4900);
  expect([delayed.format?.width, times(delayed)]).toEqual([720, []]);
  vi.advanceTimersByTime(200);
  expect([delayed.format?.width, times(delayed)]).toEqual([1080, [40]]);
  delayed.close();
});
