/*
 * Checks on Vitest's fake clock how a feed passes packets on, at once and delayed. The builders
 * make packets, the tests hand them to the source's `take`, and what arrives is read from
 * `sinceKeyFrame` or the "packet" event. A delayed feed sends from its interval, so nothing leaves
 * it until the clock is moved.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { steadyNow } from "#common/steadyNow.ts";
import { DelayedFeed, PacketFeed } from "#platform/media/main/packetFeed.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";

// A delayed feed starts its interval in its constructor, so the fake clock has to be there first.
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
const sound = (time: number, isCover = false): Packet => ({
  ...picture(time),
  kind: PacketKind.SOUND,
  isCover,
  data: Buffer.from(isCover ? [0] : [7]),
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
  // 110 lies before the last picture's 120, so it is moved to 120 + 1; as a key frame it also
  // replaces the group.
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
  const now = steadyNow();
  feed.take(picture(now, true));
  feed.take(format(1080));
  feed.take(picture(now + 40, true));
  // All three wait under the time at which they came, so at 4900 none is due and from 5000 on all
  // are. They leave in order: the 1080 format drops the first picture before the second arrives.
  vi.advanceTimersByTime(4900);
  expect([delayed.format?.width, times(delayed)]).toEqual([720, []]);
  vi.advanceTimersByTime(200);
  expect([delayed.format?.width, times(delayed)]).toEqual([1080, [now + 40]]);
  delayed.close();
});

test("what comes at once because main stood still is sent at its own times, and what is due already soon and not all at once", () => {
  const feed = new PacketFeed();
  const delayed = new DelayedFeed(feed, 5000);
  const begin = steadyNow();
  const sent: { made: number; at: number }[] = [];
  delayed.on("packet", ({ time }) => sent.push({ made: time - begin, at: steadyNow() - begin }));
  vi.advanceTimersByTime(8000);
  // A look reaches 4 × 20 = 80 ms past the first that waits: 0, 40 and 80 go at 8020, then 120,
  // 160 and 200 at 8040.
  for (let time = 0; time <= 8000; time += 40) feed.take(picture(begin + time, time === 0));
  vi.advanceTimersByTime(6000);
  expect(sent).toHaveLength(201);
  const lateness = sent.map(({ made, at }) => at - made - 5000);
  // Each look gains about 100 ms on a backlog of 3000, so it is made up near picture 90.
  expect(Math.max(...lateness.slice(100))).toBeLessThan(40);
  const pauses = sent.slice(1).map(({ at }, index) => at - sent[index]!.at);
  expect(Math.max(...pauses)).toBeLessThan(60);
  // At three a look this one goes at the ninth, at 8180; without the limit it would go at 8020.
  expect(sent[25]!.at).toBeGreaterThan(8100);
  delayed.close();
});

test("what still waits when a cover begins is covered, too, at its own time", () => {
  const feed = new PacketFeed();
  const delayed = new DelayedFeed(feed, 5000);
  const sent: string[] = [];
  const begin = steadyNow();
  delayed.on("packet", ({ kind, time, isCover, data }) => {
    const isSilent = kind === PacketKind.SOUND && data[0] === 0;
    sent.push(
      `${time - begin}${kind === PacketKind.SOUND ? (isSilent ? " silence" : " sound") : isCover ? " cover" : " host"}`,
    );
  });
  for (const time of [0, 500, 1000]) {
    feed.take(picture(begin + time, time === 0));
    feed.take(sound(begin + time));
  }
  feed.take({ ...picture(begin + 1040, true), isCover: true });
  feed.take(sound(begin + 1040, true));
  feed.take({ ...picture(begin + 1080), isCover: true });
  vi.advanceTimersByTime(7000);
  // No picture is expected for 500, only its silence. 1040 can stand twice because pictures and
  // sounds keep separate last times.
  expect(sent).toEqual([
    "0 cover",
    "0 silence",
    "500 silence",
    "1000 cover",
    "1000 silence",
    "1040 cover",
    "1040 silence",
    "1080 cover",
  ]);
  delayed.close();
});
