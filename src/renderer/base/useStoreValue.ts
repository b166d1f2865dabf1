import { isEqual } from "lodash-es";
import { useEffect, useState } from "react";

import type { KeyOf, LocalStore, NamedStore } from "#common/stores.ts";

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
export function useStoreValue<Values extends object, Key extends KeyOf<Values>>(
  store: LocalStore<Values> | NamedStore<Values>,
  key: Key,
  { once = false, disableListen = false }: StoreValueOptions = {},
): [Values[Key], (value: Values[Key]) => void] {
  const [value, setValue] = useState(() => store.get(key));
  useEffect(() => {
    if (disableListen) return undefined;
    const take = (next: Values[Key]) => setValue((shown) => (isEqual(shown, next) ? shown : next));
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
