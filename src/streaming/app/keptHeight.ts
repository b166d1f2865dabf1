import { useState, useSyncExternalStore } from "react";

import type { SettingOf } from "#common/stores.ts";
import { localStore } from "#renderer/base/stores.ts";

const LEAST = 200;
const MOST = 700;

function onResize(listener: () => void): () => void {
  addEventListener("resize", listener);
  return () => removeEventListener("resize", listener);
}

/** A height that the host sets by a grip and finds again after a restart. Until then it goes with the window's. */
export function useKeptHeight(key: SettingOf<number>, usual: () => number) {
  const fitting = useSyncExternalStore(onResize, usual);
  const [own, setOwn] = useState(() => localStore.get(key));
  return {
    height: own ?? fitting,
    onMove: (down: number) =>
      setOwn((last = fitting) => Math.min(MOST, Math.max(LEAST, Math.round(last + down)))),
    onEnd: () => {
      if (own !== undefined && localStore.get(key) !== own) localStore.set(key, own);
    },
  };
}
