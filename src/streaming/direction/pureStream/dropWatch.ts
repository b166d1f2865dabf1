interface Reading {
  /** Share of lost pictures; nothing while there is nothing to watch. */
  readonly rate: number | undefined;
  /** How long is looked before it is judged. */
  readonly seconds: number;
  readonly limit: number;
  readonly now: number;
}

/** Adds up readings that come once a second, and judges their mean at the end of each stretch. */
export class DropWatch {
  #sum = 0;
  #since = 0;

  /** The mean, when it is too high. */
  take({ rate, seconds, limit, now }: Reading): number | undefined {
    if (rate === undefined || !(seconds > 0)) {
      this.#begin(now);
      return undefined;
    }
    if (now - this.#since < seconds * 1000) {
      this.#sum += rate;
      return undefined;
    }
    const mean = this.#sum / seconds;
    this.#begin(now);
    return mean < limit ? undefined : mean;
  }

  #begin(now: number): void {
    this.#sum = 0;
    this.#since = now;
  }
}
