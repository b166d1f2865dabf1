import { isEqual } from "lodash-es";
import { useEffect, useState } from "react";

import type { LocalStore, NamedStore } from "#common/stores.ts";

export interface StoreValueOptions {
  /** Take over the first change only. */
  once?: boolean;
  /** Keep what was read first. */
  disableListen?: boolean;
}

/**
 * A store's value in a view, and what writes it. The view changes when the store tells of the
 * change, not when it is written.
 */
export function useStoreValue<Content extends object, Key extends keyof Content & string>(
  store: NamedStore<Content>,
  key: Key,
  options?: StoreValueOptions,
): [Content[Key], (value: Content[Key]) => void];
export function useStoreValue<Value>(
  store: LocalStore,
  key: string,
  options?: StoreValueOptions,
): [Value | undefined, (value: Value) => void];
export function useStoreValue(
  store: LocalStore | NamedStore<object>,
  key: string,
  { once = false, disableListen = false }: StoreValueOptions = {},
): [unknown, (value: unknown) => void] {
  const [value, setValue] = useState(() => store.get(key));
  useEffect(() => {
    if (disableListen) return undefined;
    const take = (next: unknown) =>
      setValue((shown: unknown) => (isEqual(shown, next) ? shown : next));
    let end: () => void = () => {};
    end = store.onDidChange(key, (next) => {
      if (once) end();
      take(next);
    });
    take(store.get(key)); // it may have changed since the first drawing
    return end;
  }, [store, key, once, disableListen]);
  return [value, (next) => store.set(key, next)];
}
