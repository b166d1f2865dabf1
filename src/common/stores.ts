import { cloneDeep, isEqual, mapValues, toPath } from "lodash-es";

import { type StoredValue, storedValues, type ValuesOf } from "#common/storedValues.ts";
import type { StoreContent, StoreFile, StoreOperation } from "#common/storeFile.ts";

/** Node and pages have it alike. */
declare const console: { error(...data: unknown[]): void };

/**
 * Lasting settings, cross-window state and caches: one JSON file a store, the same in every process.
 * A key with dots names a member inside objects ("windows.about.baseInfo"). A value that is read
 * belongs to the reader; one that is written is stored as JSON has it, and nothing (undefined)
 * removes the key. What cannot be stored is reported on the console and changes nothing.
 */
export abstract class Store<Values extends object> {
  /** What is stored by which key; nothing at run time. */
  declare readonly values: Values;
  protected readonly file: StoreFile;
  protected readonly defaults: StoreContent;
  protected readonly shapes: Shapes;
  /** Told once. */
  readonly #refused = new Set<string>();

  constructor(file: StoreFile, shapes: Shapes, defaults: StoreContent) {
    this.file = file;
    this.shapes = shapes;
    this.defaults = defaults;
  }

  get<Key extends KeyOf<Values>>(key: Key): Values[Key] {
    return cloneDeep(this.read(key)) as Values[Key];
  }

  has(key: KeyOf<Values>): boolean {
    return this.#stored(toPath(key)) !== undefined;
  }

  /** An absent one is off. */
  isOn(key: SwitchOf<Values>): boolean {
    return String(this.read(key)) === "true";
  }

  delete(key: KeyOf<Values>): void {
    this.file.change([{ kind: "delete", path: toPath(key) }]);
  }

  setStore(content: Partial<Values>): void {
    this.change(() => [{ kind: "replace", content: asStored(content) as StoreContent }]);
  }

  /** Told of every change of the value, whichever process made it. Returns what ends it. */
  onDidChange<Key extends KeyOf<Values>>(
    key: Key,
    listener: (value: Values[Key], before: Values[Key]) => void,
  ): () => void {
    let last = this.read(key);
    return this.file.watch(() => {
      const before = last;
      // not the change's own content: a listener before this one may have changed it again
      last = this.read(key);
      if (isEqual(last, before)) return;
      try {
        listener(cloneDeep(last) as Values[Key], cloneDeep(before) as Values[Key]);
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

  protected read(key: string): unknown {
    const path = toPath(key);
    const value = this.#stored(path);
    return value === undefined ? valueAt(this.defaults, path) : value;
  }

  /** Nothing also where the file holds what does not belong there. */
  #stored([name = "", ...members]: readonly string[]): unknown {
    const stored = valueAt(this.file.read(), [name]);
    if (stored === undefined) return undefined;
    const value = this.shapes[name]?.shape(stored);
    if (value === undefined && !this.#refused.has(name)) {
      this.#refused.add(name);
      console.error(`[Store]"${name}" holds what does not belong there; it is left out`);
    }
    return valueAt(value, members);
  }
}

type Shapes = Readonly<Record<string, Pick<StoredValue<unknown>, "shape">>>;

export type KeyOf<Values> = keyof Values & string;

/** Keys that can be on or off. */
type SwitchOf<Values> = {
  [Key in KeyOf<Values>]: true extends Values[Key] ? Key : "true" extends Values[Key] ? Key : never;
}[KeyOf<Values>];

/** Keys whose values are of that type. */
type KeyWith<Values, Type> = {
  [Key in KeyOf<Values>]: [Exclude<Values[Key], undefined>, Type] extends [Type, Values[Key]]
    ? Key
    : never;
}[KeyOf<Values>];

/** One key with its own value, or any of the switches; without a value the key is removed. */
export type StoreItem<Values = ValuesOf<"config">> =
  | { [Key in KeyOf<Values>]: { key: Key; value: Values[Key] | undefined } }[KeyOf<Values>]
  | { key: KeyWith<Values, boolean>; value: boolean };

/** A key of the default store, and one whose value is of that type. */
export type SettingKey = KeyOf<ValuesOf<"config">>;
export type SettingOf<Type> = KeyWith<ValuesOf<"config">, Type>;

/** A store whose lists take each key as one plain name, dots included. */
export class LocalStore<Values extends object = ValuesOf<"config">> extends Store<Values> {
  set<Key extends KeyOf<Values>>(key: Key, value: Values[Key] | undefined): void {
    this.change(() => [write(toPath(key), value)]);
  }

  /** All items in one write. */
  setList(items: readonly StoreItem<Values>[]): void {
    this.change(() => items.map(({ key, value }) => write([key], value)));
  }

  deleteList(keys: readonly KeyOf<Values>[]): void {
    this.file.change(keys.map((key) => ({ kind: "delete", path: [key] })));
  }

  /** Pages of the service note what a host has seen, under names of their own: never the program's. */
  hasMark(name: string): boolean {
    return !(name in storedValues.config) && this.file.read()[name] === true;
  }

  mark(name: string): void {
    if (name && !(name in storedValues.config)) this.change(() => [write([name], true)]);
  }
}

/** A store whose keys may have members of their own: "windows.about.baseInfo". */
export class NamedStore<Values extends object> extends Store<Values> {
  /** One key, or each member of an object as a key of its own. */
  set<Key extends KeyOf<Values>>(key: Key, value: Values[Key] | undefined): void;
  set(values: Partial<Values>): void;
  set(keyOrValues: string | object, value?: unknown): void {
    const values = typeof keyOrValues === "string" ? { [keyOrValues]: value } : keyOrValues;
    this.change(() => Object.entries(values).map(([key, each]) => write(toPath(key), each)));
  }

  /** A member inside a key's value; the objects on the way are made. */
  getMember(path: MemberPath<Values>): unknown {
    return cloneDeep(this.read(path));
  }

  setMember(path: MemberPath<Values>, value: unknown): void {
    this.change(() => [write(toPath(path), value)]);
  }

  /** All items in one write. */
  setList(items: readonly StoreItem<Values>[]): void {
    this.change(() => items.map((item) => write(toPath(item.key), item.value)));
  }

  deleteList(keys: readonly (KeyOf<Values> | MemberPath<Values>)[]): void {
    this.file.change(keys.map((key) => ({ kind: "delete", path: toPath(key) })));
  }

  getStore(): Values {
    return cloneDeep(mapValues(this.shapes, (_, name) => this.read(name))) as Values;
  }

  /** Back to the defaults. */
  clear(): void {
    this.setStore(this.defaults as Partial<Values>);
  }

  /** Told of the first change only. Returns what ends it before that. */
  onceDidChange<Key extends KeyOf<Values>>(
    key: Key,
    listener: (value: Values[Key], before: Values[Key]) => void,
  ): () => void {
    const end = this.onDidChange(key, (value, before) => {
      end();
      listener(value, before);
    });
    return end;
  }
}

/** Only of a value whose members are named while the program runs; others are read and written whole. */
type MemberPath<Values> = `${{
  [Key in KeyOf<Values>]: string extends keyof Exclude<Values[Key], undefined> ? Key : never;
}[KeyOf<Values>]}.${string}`;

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
