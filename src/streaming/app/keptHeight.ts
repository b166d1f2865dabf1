import { useState } from "react";

import type { SettingOf } from "#common/stores.ts";
import { localStore } from "#renderer/base/stores.ts";

const LEAST = 200;
const MOST = 700;

/** A height that the host sets by a grip and finds again after a restart. */
export function useKeptHeight(key: SettingOf<number>, first: number) {
  const [height, setHeight] = useState(() => localStore.get(key) ?? first);
  return {
    height,
    onMove: (down: number) =>
      setHeight((last) => Math.min(MOST, Math.max(LEAST, Math.round(last + down)))),
    onEnd: () => {
      if (localStore.get(key) !== height) localStore.set(key, height);
    },
  };
}
