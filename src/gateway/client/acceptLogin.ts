import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { CurrentUser } from "#gateway/protocol/calls/account.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Writes down who is signed in, for every page and for the next start, and tells main. */
export function acceptLogin({ userNumId, nick }: CurrentUser): void {
  // signing out has forgotten the one, not the other
  const last = localStore.get(StoreKey.LOGIN_ID) ?? localStore.get(StoreKey.LOGIN_LAST_ID);
  localStore.setList([
    { key: StoreKey.LOGIN_LAST_ID, value: last },
    { key: StoreKey.LOGIN_ID, value: userNumId },
    { key: StoreKey.LOGIN_NAME, value: nick },
    { key: StoreKey.LOGIN_SUCCESS, value: "true" },
  ]);
  tellMain(IpcChannel.LOGIN_SUCCESS, { userId: userNumId, username: nick });
}
