import { holdsId } from "#common/remoteLists.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";

// not as it was when the page loaded: another host may have signed in for it
const hostId = () =>
  textOf(localStore.get(StoreKey.MAIN_USER_ID) || localStore.get(StoreKey.LOGIN_ID));

/** Whether the service lets this host stream at 25 pictures a second only, whatever he has chosen. */
export const isHeldAt25 = (
  remote: Readonly<Record<string, unknown>> | undefined,
  host = hostId(),
): boolean => holdsId(remote?.["use25fpsWhiteListMainUserId"], host);
