/** Milliseconds, and pictures that wait for the decoder, from which on a screen is seen too late. */
const LATE = 700;
const MANY = 16;
/** For so long it is worth waiting until the newest is reached; a machine that stays late shows it late. */
const PATIENCE = 2000;

export interface ComingPicture {
  readonly type: EncodedVideoChunkType;
  /** When it was taken, in milliseconds by a clock of its own. */
  readonly time: number;
}

/**
 * Which of a screen's pictures are worth decoding: on an overloaded machine they wait, and what the host has closed
 * just before he shows it must not be seen. Who is left out takes all with him that rest on him.
 */
export class NewestPictures {
  /** What the pictures' clock lacks, with the usual way to here. */
  #usual = Infinity;
  #skippedSince: number | undefined;

  /** "anew": nothing that still waits for the decoder counts any more. */
  judge({ type, time }: ComingPicture, waiting: number, now: number): "decode" | "skip" | "anew" {
    const way = now - time;
    this.#usual = Math.min(this.#usual, way);
    const isLate = way - this.#usual > LATE;
    if (this.#skippedSince === undefined) {
      if (!isLate && waiting <= MANY) return "decode";
      this.#skippedSince = now;
    }
    if (type !== "key") return "skip";
    if (isLate && now - this.#skippedSince < PATIENCE) return "skip";
    if (isLate) this.#usual = way;
    this.#skippedSince = undefined;
    return "anew";
  }
}
