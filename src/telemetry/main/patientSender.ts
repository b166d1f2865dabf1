import { OfflineQueue } from "#telemetry/tracker/offlineQueue.ts";

/** A connection that never came to be: the record surely did not arrive. */
const UNREACHED = ["ECONNREFUSED", "ENETUNREACH", "EHOSTUNREACH", "ENOTFOUND", "EAI_AGAIN"];
const TRIED_EVERY = 5000;
const LONGEST_ANSWER = 10_000;

/**
 * Posts texts one after the other, so that the service reads them in order. What cannot leave waits
 * for the network; what fails on its way is lost, and `onLost` hears of it.
 */
export class PatientSender {
  readonly #waiting = new OfflineQueue();
  readonly #onLost: (error: unknown) => void;
  #isSending = false;

  constructor(onLost: (error: unknown) => void = () => {}) {
    this.#onLost = onLost;
  }

  send(address: string, body: string): void {
    this.#waiting.add(JSON.stringify([address, body]));
    void this.#sendWaiting();
  }

  async #sendWaiting(): Promise<void> {
    if (this.#isSending) return;
    this.#isSending = true;
    for (let parcel = this.#waiting.first; parcel; parcel = this.#waiting.first) {
      const [address, body] = JSON.parse(parcel) as [string, string];
      try {
        const signal = AbortSignal.timeout(LONGEST_ANSWER);
        await fetch(address, { method: "POST", body, signal });
      } catch (error) {
        if (UNREACHED.includes(codeOf(error))) {
          setTimeout(() => void this.#sendWaiting(), TRIED_EVERY).unref();
          break;
        }
        this.#onLost(error);
      }
      this.#waiting.remove(parcel);
    }
    this.#isSending = false;
  }
}

function codeOf(error: unknown): string {
  const { cause } = error as { cause?: { code?: string; errors?: { code?: string }[] } };
  return cause?.code ?? cause?.errors?.[0]?.code ?? "";
}
