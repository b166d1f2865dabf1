import { clockShift } from "#platform/media/programme/clockShift.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";
import type { StampWish } from "#platform/media/protocol.ts";

/** Marks our own words among all that a picture may carry unseen. */
const OWN = Buffer.from("b2f0c1de5a3e4b7c9d1460e28a97f351", "hex");
const [SEI, USER_DATA, END] = [6, 5, 0x80];

/**
 * Tells now and then, inside the stream, when a picture was made: with it anybody who plays the stream
 * can reckon how late he sees it. Players that do not know of it see nothing.
 */
export class TimeStamps {
  readonly #every: number;
  /** From the packets' times to those of the service's clock. */
  readonly #ahead: number;
  #last = -Infinity;

  constructor({ every, gap }: StampWish = { every: 0, gap: 0 }) {
    this.#every = every;
    this.#ahead = gap + clockShift();
  }

  mark(packet: Packet): Packet {
    const isDue = packet.time - this.#last >= this.#every;
    if (this.#every <= 0 || packet.kind !== PacketKind.PICTURE || !isDue) return packet;
    this.#last = packet.time;
    const words = Buffer.from(JSON.stringify({ timestamp: Math.round(packet.time + this.#ahead) }));
    const unit = Buffer.concat([
      Buffer.of(0, 0, 0, 0, SEI, USER_DATA, OWN.length + words.length),
      OWN,
      words,
      Buffer.of(END),
    ]);
    unit.writeUInt32BE(unit.length - 4);
    return { ...packet, data: Buffer.concat([unit, packet.data]) };
  }
}
