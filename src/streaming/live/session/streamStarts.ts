import { omit } from "lodash-es";

import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { StreamStart } from "#streaming/state/startStream.ts";

/** With what a stream begins that nobody has just prepared. */

const keptInfo = () => textOf(localStore.get(StoreKey.CURRENT_LIVE_EXT_INFO));

/** As the running push was started. */
export function lastStart(word: number): StreamStart {
  const { user, streaming } = rootStore();
  return {
    word,
    anchorLevel: user.anchorLevel,
    useSelfRtmp: streaming.globalSetting.useSelfRtmp,
    extInfo: keptInfo() || undefined,
  };
}

/** The same as one ordinary stream, also of a guaranteed live. */
export function plainStart(word: number): StreamStart {
  const rest = omit(safeJsonParse(keptInfo()) ?? {}, ["unit", "subUnitType"]);
  const extInfo = Object.keys(rest).length > 0 ? JSON.stringify(rest) : undefined;
  return { word, anchorLevel: rootStore().user.anchorLevel, extInfo };
}
