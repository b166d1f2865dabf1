import { expect, test } from "vitest";

import { Backlog } from "#platform/media/main/backlog.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";

const packet = (kind: PacketKind, time: number, key = false): Packet => ({
  kind,
  stream: 0,
  key,
  time,
  data: new Uint8Array(),
});

/** A key frame every two seconds, 25 pictures a second, each with its sound. */
function programme(seconds: number): Packet[] {
  return Array.from({ length: seconds * 25 }, (_, index) => [
    packet(PacketKind.PICTURE, index * 40, index % 50 === 0),
    packet(PacketKind.SOUND, index * 40),
  ]).flat();
}

/** What a receiver gets that takes one packet for every `slowness` that come. */
function received(most: number, slowness: number, seconds: number): Packet[] {
  const backlog = new Backlog(most);
  const taken: Packet[] = [];
  let budget = 0;
  for (const each of programme(seconds)) {
    backlog.add(each);
    for (budget += 1 / slowness; budget >= 1; budget--) {
      const next = backlog.next();
      if (next) taken.push(next);
    }
  }
  for (let rest; (rest = backlog.next());) taken.push(rest);
  return taken;
}

test("a receiver that keeps up gets everything in its order", () => {
  expect(received(2000, 1, 6)).toEqual(programme(6));
});

test("a slow one gets all sound, and only pictures that can be decoded", () => {
  const got = received(2000, 1.5, 20);
  const sounds = got.filter(({ kind }) => kind === PacketKind.SOUND);
  expect(sounds).toHaveLength(500);
  const pictures = got.filter(({ kind }) => kind === PacketKind.PICTURE);
  expect(pictures.length).toBeGreaterThan(100);
  expect(pictures.length).toBeLessThan(400);
  const broken = pictures.filter(
    ({ time, key }, index) => !key && time - pictures[index - 1]!.time !== 40,
  );
  expect(broken).toEqual([]);
});
