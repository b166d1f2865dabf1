import type { GrayRuleContext } from "#common/grayRule.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";

/** The page's client information; a component test has none. */
const { zdvInfo } = globalThis as { zdvInfo?: { version?: string; mainAnchorId?: string } };

/** This user as the rules of a grey release ask for him. */
export function getGrayRuleContext({ useMainId = true } = {}): GrayRuleContext {
  const id = appInfo.loginId;
  return {
    id,
    level: Number(localStore.get(StoreKey.ANCHOR_LEVEL)) || 1,
    intervalValue: Number(id.slice(-2)),
    version: zdvInfo?.version || textOf(localStore.get(StoreKey.APP_VERSION)),
    mainId: useMainId ? zdvInfo?.mainAnchorId || textOf(localStore.get(StoreKey.MAIN_USER_ID)) : "",
  };
}
