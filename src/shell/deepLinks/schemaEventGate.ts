type Action = () => void;

/** Holds actions of a kind back until somebody can take them. */
export class SchemaEventGate {
  readonly #waiting = new Map<string, Action[]>();
  readonly #open = new Set<string>();

  /** At once when the kind can be taken, else as soon as it can, in the order of arrival. */
  run(type: string, action: Action): void {
    if (this.#open.has(type)) action();
    else this.hold(type, action);
  }

  /** Until somebody says anew that he can take it. */
  hold(type: string, action: Action): void {
    this.#waiting.set(type, [...(this.#waiting.get(type) ?? []), action]);
  }

  setEventCan(type: string, can: boolean): void {
    if (!can) {
      this.#open.delete(type);
      return;
    }
    this.#open.add(type);
    const waiting = this.#waiting.get(type) ?? [];
    this.#waiting.delete(type);
    for (const action of waiting) action();
  }

  removeAllHandle(): void {
    this.#waiting.clear();
  }
}
