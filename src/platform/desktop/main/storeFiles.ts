import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import {
  applyOperations,
  type OpenStoreFile,
  type StoreContent,
  type StoreOperation,
} from "#common/storeFile.ts";
import type { StoreChange, StoreSnapshot } from "#platform/desktop/protocol.ts";

/**
 * The program's store files. Only main writes them: every change is applied in the order in which
 * it came, the new file is written beside the old one and renamed, and all pages hear of it.
 */
export interface StoreFilesOptions {
  folder: string;
  /** Top-level members that lie sealed in their file and never reach a page. */
  sealed?: Readonly<Record<string, readonly string[]>>;
  seal?: (value: unknown) => unknown;
  unseal?: (value: unknown) => unknown;
  /** A file that cannot be read or written; the program goes on with what it has in memory. */
  onProblem(store: string, problem: string, error: unknown): void;
}

/** So many changes are kept for pages that are just loading. */
const JOURNAL = 5000;

type Watcher = (after: StoreContent, before: StoreContent) => void;

export class StoreFiles {
  readonly #options: StoreFilesOptions;
  readonly #contents = new Map<string, StoreContent>();
  readonly #watchers = new Map<string, Set<Watcher>>();
  readonly #listeners = new Set<(change: StoreChange) => void>();
  readonly #journal: StoreChange[] = [];
  #seq = 0;

  constructor(options: StoreFilesOptions) {
    this.#options = options;
    mkdirSync(options.folder, { recursive: true });
  }

  readonly open: OpenStoreFile = (name, defaults = {}) => {
    this.#load(name);
    this.addDefaults(name, defaults);
    return {
      read: () => this.#load(name),
      change: (operations) => this.change(name, operations),
      watch: (listener) => {
        const watchers = this.#watchers.get(name) ?? new Set();
        this.#watchers.set(name, watchers);
        watchers.add(listener);
        return () => watchers.delete(listener);
      },
    };
  };

  addDefaults(name: string, defaults: StoreContent): void {
    const content = this.#load(name);
    const missing = Object.entries(defaults).filter(([key]) => !Object.hasOwn(content, key));
    if (missing.length > 0)
      this.change(
        name,
        missing.map(([key, value]) => ({ kind: "set", path: [key], value })),
      );
  }

  /** `document`: the page that made the change and has applied it already. */
  change(name: string, operations: readonly StoreOperation[], document?: string): void {
    const before = this.#load(name);
    const after = applyOperations(
      before,
      document === undefined ? operations : this.#keepingSealed(name, before, operations),
    );
    this.#contents.set(name, after);
    this.#write(name, after);
    this.#tellPages(name, operations, document);
    for (const watcher of this.#watchers.get(name) ?? []) watcher(after, before);
  }

  get snapshot(): StoreSnapshot {
    const stores = [...this.#contents].map(([name, content]) => [name, this.#shown(name, content)]);
    return { seq: this.#seq, stores: Object.fromEntries(stores) as StoreSnapshot["stores"] };
  }

  /** The changes after that number, oldest first. */
  since(seq: number): readonly StoreChange[] {
    return seq >= this.#seq ? [] : this.#journal.slice(seq - this.#seq);
  }

  onChange(listener: (change: StoreChange) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  #load(name: string): StoreContent {
    const known = this.#contents.get(name);
    if (known) return known;
    const file = this.#file(name);
    let content: StoreContent = {};
    try {
      const read: unknown = JSON.parse(readFileSync(file, "utf8"));
      if (typeof read !== "object" || read === null || Array.isArray(read))
        throw new Error("it holds no object");
      content = this.#withSealed(name, read as StoreContent, this.#options.unseal);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "ENOENT") this.#putAside(name, file, error);
    }
    this.#contents.set(name, content);
    this.#tellPages(name, [{ kind: "replace", content }]); // those that loaded before it was opened
    return content;
  }

  #tellPages(name: string, operations: readonly StoreOperation[], document?: string): void {
    const change: StoreChange = {
      seq: ++this.#seq,
      store: name,
      operations: this.#forPages(name, operations),
      ...(document !== undefined && { document }),
    };
    if (this.#journal.push(change) > JOURNAL) this.#journal.shift();
    for (const listener of this.#listeners) listener(change);
  }

  #putAside(name: string, file: string, error: unknown): void {
    const aside = `${file}.unreadable-${Date.now()}`;
    try {
      renameSync(file, aside);
      this.#options.onProblem(name, `unreadable, kept as ${aside}`, error);
    } catch (renameError) {
      this.#options.onProblem(name, "unreadable", renameError);
    }
  }

  #write(name: string, content: StoreContent): void {
    const file = this.#file(name);
    const next = `${file}.new`;
    try {
      const stored = this.#withSealed(name, content, this.#options.seal);
      writeFileSync(next, JSON.stringify(stored, null, 2), { mode: 0o600 });
      renameSync(next, file);
    } catch (error) {
      this.#options.onProblem(name, "not written", error);
    }
  }

  #file(name: string): string {
    if (!/^[\w-]+$/.test(name)) throw new Error(`"${name}" is no name of a store`);
    return join(this.#options.folder, `${name}.json`);
  }

  #sealedKeys(name: string): readonly string[] {
    return this.#options.sealed?.[name] ?? [];
  }

  #withSealed(
    name: string,
    content: StoreContent,
    turn: ((value: unknown) => unknown) | undefined,
  ): StoreContent {
    const keys = this.#sealedKeys(name).filter((key) => Object.hasOwn(content, key));
    if (!turn || keys.length === 0) return content;
    return { ...content, ...Object.fromEntries(keys.map((key) => [key, turn(content[key])])) };
  }

  #shown(name: string, content: StoreContent): StoreContent {
    const hidden = this.#sealedKeys(name);
    if (hidden.length === 0) return content;
    return Object.fromEntries(Object.entries(content).filter(([key]) => !hidden.includes(key)));
  }

  /** A page that replaces the whole content does not know what is sealed. */
  #keepingSealed(
    name: string,
    before: StoreContent,
    operations: readonly StoreOperation[],
  ): readonly StoreOperation[] {
    const sealed = this.#sealedKeys(name).filter((key) => Object.hasOwn(before, key));
    if (sealed.length === 0) return operations;
    const kept = Object.fromEntries(sealed.map((key) => [key, before[key]]));
    return operations.map((operation) =>
      operation.kind === "replace"
        ? { kind: "replace", content: { ...operation.content, ...kept } }
        : operation,
    );
  }

  #forPages(name: string, operations: readonly StoreOperation[]): readonly StoreOperation[] {
    const hidden = this.#sealedKeys(name);
    if (hidden.length === 0) return operations;
    return operations
      .filter((operation) => operation.kind === "replace" || !hidden.includes(operation.path[0]!))
      .map((operation) =>
        operation.kind === "replace"
          ? { kind: "replace", content: this.#shown(name, operation.content) }
          : operation,
      );
  }
}
