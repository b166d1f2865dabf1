import { cloneDeep, isEqual, toPath } from "lodash-es";

import type { StoreContent, StoreFile, StoreOperation } from "#common/storeFile.ts";

/** Node and pages have it alike. */
declare const console: { error(...data: unknown[]): void };

/**
 * Lasting settings, cross-window state and caches: one JSON file a store, the same in every process.
 * A key with dots names a member inside objects ("windows.about.baseInfo"). A value that is read
 * belongs to the reader; one that is written is stored as JSON has it, and nothing (undefined)
 * removes the key. What cannot be stored is reported on the console and changes nothing.
 */
abstract class Store {
  protected readonly file: StoreFile;

  constructor(file: StoreFile) {
    this.file = file;
  }

  /** The value under a key, as `read` finds it in the file's content. */
  protected abstract read(content: StoreContent, key: string): unknown;

  has(key: string): boolean {
    return valueAt(this.file.read(), toPath(key)) !== undefined;
  }

  /** Whether a switch is on: true, or the text "true". An absent one is off. */
  isOn(key: string): boolean {
    return String(this.read(this.file.read(), key)) === "true";
  }

  delete(key: string): void {
    this.file.change([{ kind: "delete", path: toPath(key) }]);
  }

  setStore(content: StoreContent): void {
    this.change(() => [{ kind: "replace", content: asStored(content) as StoreContent }]);
  }

  /** Told of every change of the value, whichever process made it. Returns what ends it. */
  onDidChange(key: string, listener: (value: unknown, before: unknown) => void): () => void {
    let last = this.read(this.file.read(), key);
    return this.file.watch(() => {
      const before = last;
      // not the change's own content: a listener before this one may have changed it again
      last = this.read(this.file.read(), key);
      if (isEqual(last, before)) return;
      try {
        listener(cloneDeep(last), cloneDeep(before));
      } catch (error) {
        console.error(`[Store]a listener of "${key}" failed`, error);
      }
    });
  }

  protected change(operations: () => StoreOperation[]): void {
    try {
      this.file.change(operations());
    } catch (error) {
      console.error("[Store]not stored", error);
    }
  }
}

export interface StoreItem {
  key: string;
  value: unknown;
}

/** A store without defaults. Its lists take each key as one plain name, dots included. */
export class LocalStore extends Store {
  /** The type is the caller's word for what the key's writer stores. */
  // oxlint-disable-next-line typescript/no-unnecessary-type-parameters
  get<Value = unknown>(key: string): Value | undefined {
    return cloneDeep(this.read(this.file.read(), key)) as Value | undefined;
  }

  set(key: string, value: unknown): void {
    this.change(() => [write(toPath(key), value)]);
  }

  /** All items in one write. */
  setList(items: readonly StoreItem[]): void {
    this.change(() => items.map(({ key, value }) => write([key], value)));
  }

  deleteList(keys: readonly string[]): void {
    this.file.change(keys.map((key) => ({ kind: "delete", path: [key] })));
  }

  getStore(): StoreContent {
    return cloneDeep(this.file.read());
  }

  protected read(content: StoreContent, key: string): unknown {
    return valueAt(content, toPath(key));
  }
}

/** A store whose keys have types and defaults; what its file lacks reads as its default. */
export class NamedStore<Content extends object> extends Store {
  readonly #defaults: StoreContent;

  constructor(file: StoreFile, defaults: Content) {
    super(file);
    this.#defaults = defaults as StoreContent;
  }

  get<Key extends keyof Content & string>(key: Key): Content[Key];
  // oxlint-disable-next-line typescript/no-unnecessary-type-parameters
  get<Value = unknown>(path: string): Value | undefined;
  get(key: string): unknown {
    return cloneDeep(this.read(this.file.read(), key));
  }

  /** One key, or each member of an object as a key of its own. */
  set<Key extends keyof Content & string>(key: Key, value: Content[Key]): void;
  set(values: Partial<Content>): void;
  set(path: string, value: unknown): void;
  set(keyOrValues: string | object, value?: unknown): void {
    const values = typeof keyOrValues === "string" ? { [keyOrValues]: value } : keyOrValues;
    this.setList(Object.entries(values).map((entry) => ({ key: entry[0], value: entry[1] })));
  }

  /** All items in one write; each key is a path. */
  setList(items: readonly StoreItem[]): void {
    this.change(() => items.map((item) => write(toPath(item.key), item.value)));
  }

  deleteList(keys: readonly string[]): void {
    this.file.change(keys.map((key) => ({ kind: "delete", path: toPath(key) })));
  }

  getStore(): Content {
    return cloneDeep({ ...this.#defaults, ...this.file.read() }) as Content;
  }

  /** Back to the defaults. */
  clear(): void {
    this.setStore(this.#defaults);
  }

  /** Told of the first change only. Returns what ends it before that. */
  onceDidChange(key: string, listener: (value: unknown, before: unknown) => void): () => void {
    const end = this.onDidChange(key, (value, before) => {
      end();
      listener(value, before);
    });
    return end;
  }

  protected read(content: StoreContent, key: string): unknown {
    const path = toPath(key);
    const value = valueAt(content, path);
    return value === undefined ? valueAt(this.#defaults, path) : value;
  }
}

function valueAt(content: unknown, path: readonly string[]): unknown {
  let value = content;
  for (const name of path) {
    if (typeof value !== "object" || value === null || !Object.hasOwn(value, name))
      return undefined;
    value = (value as StoreContent)[name];
  }
  return value;
}

function write(path: readonly string[], value: unknown): StoreOperation {
  const stored = asStored(value);
  return stored === undefined ? { kind: "delete", path } : { kind: "set", path, value: stored };
}

/** The value as it will be read from the file: no observables, no dates, nothing shared. */
function asStored(value: unknown): unknown {
  if (typeof value === "string" || typeof value === "boolean") return value;
  const text = JSON.stringify(value) as string | undefined;
  return text === undefined ? undefined : JSON.parse(text);
}
