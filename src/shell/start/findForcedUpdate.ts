import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { isSameString, textOf } from "#common/text.ts";
import { type ClientUpdate, showClientUpdate } from "#services/update/decideClientUpdate.ts";

/** A service that takes the question and never answers counts as one that failed. */
const PATIENCE = 3000;

/** The update without which the program may not go on; nothing when it may. */
export async function findForcedUpdate(
  localStore: LocalStore,
  log: Logger,
): Promise<ClientUpdate | undefined> {
  const [isGuaranteed, update] = await Promise.all([
    isGuaranteedUser(localStore).catch((error: unknown) => {
      log.error("[WindowFactory]request fail", error);
      return undefined;
    }),
    showClientUpdate(localStore, log),
  ]);
  if (isGuaranteed) localStore.set(StoreKey.CLOSE_PURE_FLOW, true);
  const enableClientUpdate = localStore.isOn(StoreKey.ENABLE_CLIENT_UPDATE);
  log.info("[WindowFactory]enableClientUpdate", enableClientUpdate, isGuaranteed);
  const isKnown = isGuaranteed !== undefined; // without the answer nobody is forced
  return isKnown && !isGuaranteed && enableClientUpdate && update?.forceUpdate ? update : undefined;
}

/** The live platform names hosts whose evening must not be disturbed. */
async function isGuaranteedUser(localStore: LocalStore): Promise<boolean> {
  const host = isPreEnvironment(localStore)
    ? settings.livePlatformPreAddress
    : settings.livePlatformAddress;
  const anchorId = encodeURIComponent(textOf(localStore.get(StoreKey.LOGIN_ID)));
  const response = await fetch(`${host}/api/front/zdv/checkImpGuaranteeUser?anchorId=${anchorId}`, {
    signal: AbortSignal.timeout(PATIENCE),
  });
  const { model } = (await response.json()) as { model?: unknown };
  return isSameString(model, true);
}
