/** In seconds. What always waits, so that a block that comes a little late leaves no hole. */
const LEAST = 0.01;
/** A hole says that more is needed. That much waits from then on, and again less after so many seconds. */
const MOST = 0.05;
const FORGOTTEN_AFTER = 60;
/** The mix takes this much at once. */
const TAKEN_AT_ONCE = 0.05;
/** What has waited too long for so many seconds on end is caught up with, so slowly that nobody hears it. */
const SURE = 3;
const CATCH_UP = 2;
const FASTEST = 0.02;
const NEAR_ENOUGH = 0.003;
/** So much waits at first: how evenly its blocks come is not known yet. */
const AT_FIRST = 0.03;
/** In the first seconds nobody knows the sound: what has waited longer is left out. Later only what is too old is. */
const BEGINNING = 5;
const OLD = 0.5;
/** Who takes or brings nothing for so long has rested, and goes on with what is new. */
const REST = 0.5;

/** Samples that are kept: a power of two, 1.4 seconds at the usual rate. */
const SIZE = 65_536;
/** Samples before and after a place that have a share in the sound there, and places between two samples. */
const REACH = 8;
const PLACES = 128;

const shares = Array.from({ length: PLACES + 1 }, (_, place) =>
  Float32Array.from({ length: 2 * REACH }, (__, tap) => {
    const distance = tap - (REACH - 1) - place / PLACES;
    const angle = Math.PI * distance;
    return distance === 0 ? 1 : (Math.sin(angle) / angle) * Math.cos(angle / (2 * REACH + 1)) ** 2;
  }),
);

/**
 * A sound that comes block by block by its own clock, for a mix that takes it by another one. What once waited
 * does not wait for ever: that would be heard as a voice that comes after its lips.
 */
export class SoundQueue {
  /** Samples a second: of the mix, and as they come. */
  readonly #rate: number;
  #incoming: number;
  #sides: readonly Float32Array[] = [];
  /** Samples that have come, and how far they have been played. */
  #written = 0;
  #read = 0;
  #isPlaying = false;
  #takenAt = 0;
  #missing = 0;
  #least = LEAST;
  /** The least that has waited in each of the last seconds, and in this one until now. */
  #lows: number[] = [];
  #low = Infinity;
  #second = 0;
  #age = 0;
  /** How much faster than it came it is played. */
  #speed = 1;

  constructor(rate: number) {
    this.#rate = rate;
    this.#incoming = rate;
  }

  /** `sides`: the left and the right, or one for both. */
  put(sides: readonly Float32Array[], rate: number): void {
    if (rate !== this.#incoming || sides.length !== this.#sides.length) {
      this.#incoming = rate;
      this.#sides = sides.map(() => new Float32Array(SIZE));
      this.#begin();
    }
    for (const [number, samples] of sides.entries()) {
      const side = this.#sides[number]!;
      const at = this.#written & (SIZE - 1);
      const fitting = samples.subarray(0, SIZE - at);
      side.set(fitting, at);
      side.set(samples.subarray(fitting.length));
    }
    this.#written += sides[0]?.length ?? 0;
    this.#read = Math.max(this.#read, this.#written - SIZE + 2 * REACH);
  }

  /** Fills the sides, which are silent, with what comes next. `now`: in seconds. */
  take(sides: readonly Float32Array[], now: number): void {
    const count = sides[0]?.length ?? 0;
    const seconds = count / this.#rate;
    if (Math.abs(now - this.#takenAt) > REST || this.#missing > REST) this.#begin();
    this.#takenAt = now;
    const first = AT_FIRST + TAKEN_AT_ONCE;
    if (!this.#isPlaying) {
      if (this.#waiting < first) return;
      this.#isPlaying = true;
      this.#read += Math.floor((this.#waiting - first) * this.#incoming);
    }
    if (this.#waiting < this.#speed * seconds) {
      this.#missing += seconds;
      this.#least = Math.min(MOST, this.#least + seconds);
      return;
    }
    this.#missing = 0;
    this.#play(sides, count);
    this.#low = Math.min(this.#low, this.#waiting);
    this.#second += seconds;
    if (this.#second >= 1) this.#judge();
  }

  /** In seconds. */
  get #waiting(): number {
    return (this.#written - REACH - this.#read) / this.#incoming;
  }

  #begin(): void {
    this.#isPlaying = false;
    this.#read = Math.max(REACH, this.#written);
    this.#missing = 0;
    this.#least = LEAST;
    this.#lows = [];
    this.#low = Infinity;
    this.#second = 0;
    this.#age = 0;
    this.#speed = 1;
  }

  #play(sides: readonly Float32Array[], count: number): void {
    const step = (this.#speed * this.#incoming) / this.#rate;
    if (step === 1) this.#read = Math.round(this.#read);
    for (const [number, out] of sides.entries()) {
      const side = this.#sides[Math.min(number, this.#sides.length - 1)]!;
      if (step === 1) {
        const from = this.#read & (SIZE - 1);
        const first = side.subarray(from, from + count);
        out.set(first);
        out.set(side.subarray(0, count - first.length), first.length);
      } else
        for (let index = 0; index < count; index++)
          out[index] = between(side, this.#read + index * step);
    }
    this.#read += count * step;
  }

  /** Once a second: whether more waits than is needed, or less because the other clock is slower. */
  #judge(): void {
    const low = this.#low;
    this.#low = Infinity;
    this.#second = 0;
    this.#age++;
    this.#least = Math.max(LEAST, this.#least - (MOST - LEAST) / FORGOTTEN_AFTER);
    const tooMuch = low - this.#least - AT_FIRST;
    if (tooMuch > (this.#age < BEGINNING ? 0 : OLD)) {
      this.#read += Math.floor(tooMuch * this.#incoming);
      this.#lows = [];
      return;
    }
    this.#lows = [...this.#lows, low].slice(-SURE);
    const surplus = Math.min(...this.#lows) - this.#least;
    const isSure = surplus < 0 || this.#lows.length === SURE;
    const faster = Math.max(-FASTEST, Math.min(FASTEST, surplus / CATCH_UP));
    this.#speed = isSure && Math.abs(surplus) > NEAR_ENOUGH ? 1 + faster : 1;
  }
}

/** The sound between two samples. */
function between(side: Float32Array, at: number): number {
  const whole = Math.floor(at);
  const place = (at - whole) * PLACES;
  const before = Math.floor(place);
  const near = shares[before]!;
  const far = shares[before + 1]!;
  const share = place - before;
  const first = whole - REACH + 1;
  let sum = 0;
  for (let tap = 0; tap < 2 * REACH; tap++)
    sum += (near[tap]! + share * (far[tap]! - near[tap]!)) * side[(first + tap) & (SIZE - 1)]!;
  return sum;
}
