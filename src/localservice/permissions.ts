import { SavedState } from "#localservice/savedState.ts";

/** Rights and switches of all hosts. */
export class Permissions {
  readonly #given: Record<string, boolean>;
  readonly #changed: SavedState<Record<string, boolean>>;

  constructor(folder: string, given: readonly string[]) {
    this.#given = Object.fromEntries(given.map((name) => [name, true]));
    this.#changed = new SavedState(folder, "permissions", () => ({}));
  }

  get all(): Record<string, boolean> {
    return { ...this.#given, ...this.#changed.value };
  }

  has(name: string): boolean {
    return this.all[name] ?? false;
  }

  set(name: string, on: boolean): void {
    this.#changed.change((changed) => {
      changed[name] = on;
    });
  }
}
