import { messageOf, newPacket, PacketKind } from "#platform/media/programme/packet.ts";

/** Blocks of sound arrive early and late; the earliest of this many tell when the sound began. */
const BLOCKS_TO_ANCHOR = 100;
/** Beyond this the clocks have drifted apart, or sound was lost. */
const MOST_DRIFT = 40;

/** When a stream of samples was heard, judged by when its blocks arrive: a steady clock. */
export class SoundClock {
  #samples = 0;
  #origin: number | undefined;
  #earliest = Infinity;
  #blocks = 0;

  /** The time of the block's first sample, in the same milliseconds as `arrived`. */
  timeOf(arrived: number, samples: number, rate: number): number {
    const origin = arrived - ((this.#samples + samples) * 1000) / rate;
    this.#earliest = Math.min(this.#earliest, origin);
    this.#origin ??= origin;
    if (++this.#blocks === BLOCKS_TO_ANCHOR) {
      if (Math.abs(this.#earliest - this.#origin) > MOST_DRIFT || this.#samples < 3 * rate)
        this.#origin = this.#earliest;
      this.#blocks = 0;
      this.#earliest = Infinity;
    }
    const time = this.#origin + (this.#samples * 1000) / rate;
    this.#samples += samples;
    return time;
  }
}

/** Sends the mixed sound as packets, until its stream ends. */
export async function sendSound(
  sound: ReadableStream<AudioData>,
  channels: () => 1 | 2,
  send: (message: Uint8Array) => void,
): Promise<void> {
  const reader = sound.getReader();
  const clock = new SoundClock();
  for (;;) {
    const { value: block, done } = await reader.read();
    if (done) return;
    const arrived = performance.timeOrigin + performance.now();
    const time = clock.timeOf(arrived, block.numberOfFrames, block.sampleRate);
    const count = channels();
    const packet = newPacket(
      { kind: PacketKind.SOUND, stream: 0, key: false, time },
      block.numberOfFrames * count * 2,
    );
    interleave(block, count, packet.data);
    block.close();
    send(messageOf(packet));
  }
}

function interleave(block: AudioData, channels: 1 | 2, into: Uint8Array): void {
  const view = new DataView(into.buffer, into.byteOffset, into.byteLength);
  const planes = Array.from({ length: block.numberOfChannels }, (_, planeIndex) => {
    const plane = new Float32Array(block.numberOfFrames);
    block.copyTo(plane, { planeIndex, format: "f32-planar" });
    return plane;
  });
  const [left, right = left] = planes;
  if (!left || !right) return;
  for (let index = 0; index < left.length; index++) {
    const [l = 0, r = 0] = [left[index], right[index]];
    const values = channels === 2 ? [l, r] : [(l + r) / 2];
    for (const [channel, value] of values.entries())
      view.setInt16(
        (index * channels + channel) * 2,
        Math.round(Math.max(-1, Math.min(1, value)) * 32767),
        true,
      );
  }
}
