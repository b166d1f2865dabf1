import { messageOf, newPacket, PacketKind } from "#platform/media/programme/packet.ts";

/** Blocks of sound arrive early and late; the earliest of this many tell when the sound began. */
const BLOCKS_TO_ANCHOR = 100;
/** Beyond this the clocks have drifted apart, or sound was lost. */
const MOST_DRIFT = 40;

/**
 * Pictures take so many milliseconds longer than sound on their way from a player into the programme;
 * measured with a film that flashes and beeps at once.
 */
const PICTURES_BEHIND = 75;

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
    const heard = clock.timeOf(arrived, block.numberOfFrames, block.sampleRate);
    const time = heard + PICTURES_BEHIND;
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

let planes = [new Float32Array(0), new Float32Array(0)] as const;

/** 16-bit samples, the channels in turn; one channel gets the mean of both. */
function interleave(block: AudioData, channels: 1 | 2, into: Uint8Array): void {
  const count = block.numberOfFrames;
  if (planes[0].length !== count) planes = [new Float32Array(count), new Float32Array(count)];
  const [left, right] = planes;
  block.copyTo(left, { planeIndex: 0, format: "f32-planar" });
  if (block.numberOfChannels > 1) block.copyTo(right, { planeIndex: 1, format: "f32-planar" });
  else right.set(left);
  const samples = new Int16Array(count * channels);
  for (let index = 0; index < count; index++) {
    const [l, r] = [left[index]!, right[index]!];
    if (channels === 2) {
      samples[2 * index] = toInteger(l);
      samples[2 * index + 1] = toInteger(r);
    } else samples[index] = toInteger((l + r) / 2);
  }
  into.set(new Uint8Array(samples.buffer)); // every machine that Chromium runs on has the low byte first
}

function toInteger(sample: number): number {
  return Math.max(-1, Math.min(1, sample)) * 32767;
}
