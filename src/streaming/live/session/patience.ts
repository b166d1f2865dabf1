import { FailureText, messageOf } from "#gateway/client/vgate/record.ts";

const SILENCE = new Set([FailureText.TIMEOUT, FailureText.ABORT].map(messageOf));

/** No answer has come; whoever refuses has given one. */
export const isSilence = (error: unknown): boolean => SILENCE.has(String(error));

/** An answer that has been on its way for so long may still come; a call that begins late has as much. */
const LEAST = 5000;

/**
 * How long a host waits for a silent service, in milliseconds, before he reads that it does not answer: one that is
 * slow gets him there. What he is asked himself between two calls costs nothing of it.
 */
export class Patience {
  readonly #whole: number;
  #left: number;

  constructor(milliseconds: number) {
    this.#whole = milliseconds;
    this.#left = milliseconds;
  }

  get left(): number {
    return Math.max(0, this.#left);
  }

  /** A call that gets no answer in this time fails. */
  async for<Answer>(ask: (limits: { timeout: number }) => Promise<Answer>): Promise<Answer> {
    const timeout = Math.max(LEAST, this.#left);
    const begun = performance.now();
    const spent = () => performance.now() - begun;
    let isAnswered = false;
    try {
      const answer = await ask({ timeout });
      isAnswered = spent() < timeout; // else the caller has made something of the silence
      return answer;
    } catch (error) {
      isAnswered = !isSilence(error);
      throw error;
    } finally {
      this.#left = isAnswered ? this.#whole : this.#left - spent();
    }
  }
}
