/** An answer that has been on its way for so long may still come; a call that begins late has as much. */
const LEAST = 5000;

/**
 * How long a host waits for the service in all, in milliseconds, before he reads that it does not answer. What he
 * is asked himself between two calls costs nothing of it.
 */
export class Patience {
  #left: number;

  constructor(milliseconds: number) {
    this.#left = milliseconds;
  }

  get left(): number {
    return Math.max(0, this.#left);
  }

  /** A call that gets no answer in this time fails. */
  async for<Answer>(ask: (limits: { timeout: number }) => Promise<Answer>): Promise<Answer> {
    const begun = performance.now();
    try {
      return await ask({ timeout: Math.max(LEAST, this.#left) });
    } finally {
      this.#left -= performance.now() - begun;
    }
  }
}
