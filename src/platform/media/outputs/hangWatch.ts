import type { LineReading } from "#platform/media/outputs/lineRate.ts";

/** Milliseconds of the programme that wait. */
const LONG = 700;
/** Milliseconds for which that was the sender's fault. */
const SURE = 500;
/** One that gets no processor for more than this share of the time is only slow. */
const STARVES = 0.2;

/** Finds a sender that hangs: he has work, a free line and a processor, and does nothing. */
export class HangWatch {
  #since: LineReading | undefined;

  take(reading: LineReading): boolean {
    const { time, waiting, held, queue } = reading;
    if (waiting === 0 || queue?.bytes !== 0) {
      this.#since = undefined;
      return false;
    }
    const since = this.#since;
    if (!since || held - since.held > STARVES * (time - since.time)) this.#since = reading;
    return waiting > LONG && time - this.#since!.time > SURE;
  }
}
