import { SavedState } from "#localservice/savedState.ts";

/** A configuration document, as a subject brings it. */
export interface ServedDocument {
  /** What the program asks for it by: one for both environments, or one for pre and one for online. */
  ids: readonly string[];
  content: unknown;
}

/** The documents as they are served now. */
export class Documents {
  /** By name, or by id for those that no subject brings. */
  readonly #published: SavedState<Record<string, unknown>>;
  readonly #first = new Map<string, unknown>();
  readonly #names = new Map<string, string>();

  constructor(folder: string, documents: Record<string, ServedDocument>) {
    this.#published = new SavedState(folder, "documents", () => ({}));
    for (const [name, { ids, content }] of Object.entries(documents)) {
      this.#first.set(name, content);
      for (const id of ids) this.#names.set(id, name);
    }
  }

  get names(): string[] {
    return [...this.#first.keys()];
  }

  read(name: string): unknown {
    return this.#published.value[name] ?? this.#first.get(name);
  }

  /** Nothing for an id that nobody has published. */
  byId(id: string): unknown {
    return this.read(this.#names.get(id) ?? id);
  }

  /** `undefined` brings back the first content. */
  publish(nameOrId: string, content: unknown): void {
    const name = this.#names.get(nameOrId) ?? nameOrId;
    this.#published.change((published) => {
      if (content === undefined) delete published[name];
      else published[name] = content;
    });
  }
}
