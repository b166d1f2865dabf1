/** More than these are not kept: the oldest goes first. */
const MOST_WAITING = 501;

/** What waits for the network, oldest first. */
export class OfflineQueue {
  #waiting: string[] = [];

  add(payload: string): void {
    this.#waiting.push(payload);
    if (this.#waiting.length > MOST_WAITING) this.#waiting.shift();
  }

  get first(): string | undefined {
    return this.#waiting[0];
  }

  get length(): number {
    return this.#waiting.length;
  }

  /** It has left, or was dropped meanwhile. */
  remove(payload: string): void {
    const index = this.#waiting.indexOf(payload);
    if (index >= 0) this.#waiting.splice(index, 1);
  }

  takeAll(): string[] {
    const all = this.#waiting;
    this.#waiting = [];
    return all;
  }
}
