import {
  applyOperations,
  type StoreContent,
  type StoreFile,
  type StoreOperation,
} from "#common/storeFile.ts";
import type { StoreChange, StoreSnapshot } from "#platform/desktop/protocol.ts";

interface Mirror {
  /** As main has it. */
  confirmed: StoreContent;
  /** Our own changes that main has not confirmed yet, oldest first. */
  pending: (readonly StoreOperation[])[];
  /** What the page sees: the confirmed content with its own changes on top. */
  content: StoreContent;
  watchers: Set<(after: StoreContent, before: StoreContent) => void>;
}

/**
 * A page's copy of the stores. Its own changes show at once; main's order is the order in which all
 * processes end up with them.
 */
export class StoreMirror {
  readonly #document: string;
  readonly #mirrors = new Map<string, Mirror>();
  #seq: number;

  constructor(document: string, snapshot: StoreSnapshot) {
    this.#document = document;
    this.#seq = snapshot.seq;
    for (const [name, content] of Object.entries(snapshot.stores))
      this.#mirrors.set(name, emptyMirror(content));
  }

  /** The number of the last change that this page knows. */
  get seq(): number {
    return this.#seq;
  }

  has(name: string): boolean {
    return this.#mirrors.has(name);
  }

  file(name: string, tell: (operations: readonly StoreOperation[]) => void): StoreFile {
    const mirror = this.#mirror(name);
    return {
      read: () => mirror.content,
      change: (operations) => {
        mirror.pending.push(operations);
        tell(operations);
        show(mirror, applyOperations(mirror.content, operations));
      },
      watch: (listener) => {
        mirror.watchers.add(listener);
        return () => mirror.watchers.delete(listener);
      },
    };
  }

  /** A change comes twice when a blocking call has brought it already. */
  apply({ seq, store, operations, document }: StoreChange): void {
    if (seq <= this.#seq) return;
    this.#seq = seq;
    const mirror = this.#mirror(store);
    const own = document === this.#document ? mirror.pending.shift() : undefined;
    mirror.confirmed = applyOperations(mirror.confirmed, own ?? operations);
    show(mirror, mirror.pending.reduce(applyOperations, mirror.confirmed));
  }

  #mirror(name: string): Mirror {
    const known = this.#mirrors.get(name) ?? emptyMirror({});
    this.#mirrors.set(name, known);
    return known;
  }
}

function emptyMirror(content: StoreContent): Mirror {
  return { confirmed: content, pending: [], content, watchers: new Set() };
}

function show(mirror: Mirror, content: StoreContent): void {
  const before = mirror.content;
  mirror.content = content;
  for (const watcher of mirror.watchers) watcher(content, before);
}
