import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";

/** In milliseconds: a cover stands still, and each of its key frames is large. */
const PICTURES_EVERY = 1000;

/**
 * When a cover begins, what viewers have not got yet is covered, too: with its first picture, or by silence.
 * Gives what waits from then on, before the packet that has come.
 */
export function coverWaiting<Waiting extends Packet>(packets: Waiting[], come: Packet): Waiting[] {
  const last = packets.findLast(({ kind }) => kind === come.kind);
  if (!come.isCover || !last || last.isCover) return packets;
  let next = -Infinity;
  return packets.flatMap((waiting) => {
    const { kind, time, isCover } = waiting;
    if (kind !== come.kind || isCover) return waiting;
    const covered = { ...waiting, ...come, time };
    if (kind === PacketKind.SOUND) return { ...covered, data: new Uint8Array(waiting.data.length) };
    if (time < next) return [];
    next = time + PICTURES_EVERY;
    return covered;
  });
}
