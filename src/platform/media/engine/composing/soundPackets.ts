import { messageOf, newPacket, PacketKind } from "#platform/media/programme/packet.ts";

/** Blocks of sound arrive early and late; the earliest of this many tell when the sound began. */
const BLOCKS_TO_ANCHOR = 100;
/** In milliseconds. What has waited for its reader to begin tells nothing, and is over by then. */
const BEGINNING = 200;
/** Beyond this the clocks have drifted apart, or sound was lost. */
const MOST_DRIFT = 10;

/**
 * Pictures take so many milliseconds longer than sound on their way from a player into the programme;
 * measured with a film that flashes and beeps at once.
 */
const PICTURES_BEHIND = 33;

/** When a stream of samples was heard, judged by when its blocks arrive: a steady clock. */
export class SoundClock {
  #samples = 0;
  #origin: number | undefined;
  #earliest = Infinity;
  #blocks = 0;
  #begin: number | undefined;

  /** The time of the block's first sample, in the same milliseconds as `arrived`; none at first. */
  timeOf(arrived: number, samples: number, rate: number): number | undefined {
    const origin = arrived - ((this.#samples + samples) * 1000) / rate;
    this.#earliest = Math.min(this.#earliest, origin);
    this.#begin ??= arrived;
    if (this.#origin === undefined) {
      if (arrived - this.#begin < BEGINNING) {
        this.#samples += samples;
        return undefined;
      }
      this.#origin = this.#earliest;
    }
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

/** A packet for each 40 ms: every message costs three processes some work. */
const SAMPLES_A_PACKET = 1920;

/** Sends the mixed sound as packets, until its stream ends. */
export async function sendSound(
  sound: ReadableStream<AudioData>,
  channels: () => 1 | 2,
  /** Whether nobody may hear it: silence is sent in its place. */
  isSilent: () => boolean,
  send: (message: Uint8Array) => void,
): Promise<void> {
  const reader = sound.getReader();
  const clock = new SoundClock();
  const left = new Float32Array(2 * SAMPLES_A_PACKET);
  const right = new Float32Array(2 * SAMPLES_A_PACKET);
  let filled = 0;
  let begin = 0;
  for (;;) {
    const { value: block, done } = await reader.read();
    if (done) return;
    const count = block.numberOfFrames;
    const arrived = performance.timeOrigin + performance.now();
    const time = clock.timeOf(arrived, count, block.sampleRate);
    if (time === undefined) {
      block.close();
      continue;
    }
    if (filled === 0) begin = time;
    if (filled + count > left.length) throw new Error(`a block of ${count} samples`);
    for (const [planeIndex, side] of [left, right].entries())
      block.copyTo(side.subarray(filled), {
        planeIndex: Math.min(planeIndex, block.numberOfChannels - 1),
        format: "f32-planar",
      });
    filled += count;
    block.close();
    if (filled < SAMPLES_A_PACKET) continue;
    const samples = interleaved(left, right, filled, channels());
    const isCover = isSilent();
    const packet = newPacket(
      { kind: PacketKind.SOUND, stream: 0, key: false, isCover, time: begin + PICTURES_BEHIND },
      samples.byteLength,
    );
    if (!isCover) packet.data.set(new Uint8Array(samples.buffer)); // the low byte first, as on all our machines
    send(messageOf(packet));
    filled = 0;
  }
}

/** 16-bit samples, the channels in turn; a single channel is the mean of both. */
function interleaved(
  left: Float32Array,
  right: Float32Array,
  count: number,
  channels: 1 | 2,
): Int16Array {
  const samples = new Int16Array(count * channels);
  for (let index = 0; index < count; index++) {
    const l = left[index]!; // no array for both: there are 48,000 a second
    const r = right[index]!;
    if (channels === 2) {
      samples[2 * index] = toInteger(l);
      samples[2 * index + 1] = toInteger(r);
    } else samples[index] = toInteger((l + r) / 2);
  }
  return samples;
}

function toInteger(sample: number): number {
  return Math.max(-1, Math.min(1, sample)) * 32767;
}
