/**
 * How loud a voice and what is heard between its words are, in dB below full scale: from the last seconds,
 * so that a pause between two sentences does not change them.
 */
export interface VoiceLevels {
  readonly speech: number;
  readonly noise: number;
}

/** Three seconds, with a look each 50 ms. */
const MOST = 60;
const SILENCE = -100;

export class VoiceMeter {
  readonly #peaks: number[] = [];
  readonly #grounds: number[] = [];

  /** The highest sample since the last call, and what a strip calls its ground; 1 is full scale. */
  take(peak: number, ground: number): void {
    for (const [list, value] of [
      [this.#peaks, peak],
      [this.#grounds, ground],
    ] as const) {
      list.push(value);
      if (list.length > MOST) list.shift();
    }
  }

  get levels(): VoiceLevels {
    // who speaks without a pause is silent for moments only; one alone may be a hole in the sound
    return { speech: at(0.95, this.#peaks), noise: at(0.03, this.#grounds) };
  }
}

function at(share: number, values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return decibels(sorted[Math.floor(share * (sorted.length - 1))] ?? 0);
}

/** The highest sample; 1 is full scale. */
export function peakOf(samples: Float32Array): number {
  let peak = 0;
  // an iterator would make garbage of each of 40,000 samples a second
  for (let index = 0; index < samples.length; index++) {
    const sample = samples[index]!;
    if (sample > peak) peak = sample;
    else if (-sample > peak) peak = -sample;
  }
  return peak;
}

export function decibels(sample: number): number {
  return Math.max(SILENCE, 20 * Math.log10(sample));
}
