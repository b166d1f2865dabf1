/**
 * How loud a voice and what is heard between its words are, in dB below full scale: from the highest
 * samples of the last seconds, so that a pause between two sentences does not change them.
 */
export interface VoiceLevels {
  readonly speech: number;
  readonly noise: number;
}

/** Three seconds of peaks, one each 50 ms. */
const MOST = 60;
const SILENCE = -100;

export class VoiceMeter {
  readonly #peaks: number[] = [];

  /** The highest sample since the last call; 1 is full scale. */
  take(peak: number): void {
    this.#peaks.push(peak);
    if (this.#peaks.length > MOST) this.#peaks.shift();
  }

  get levels(): VoiceLevels {
    const sorted = this.#peaks.toSorted((a, b) => a - b);
    const at = (share: number) => decibels(sorted[Math.floor(share * (sorted.length - 1))] ?? 0);
    return { speech: at(0.95), noise: at(0.1) };
  }
}

function decibels(sample: number): number {
  return Math.max(SILENCE, 20 * Math.log10(sample));
}
