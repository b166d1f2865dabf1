/*
 * Keeps the signed-in host's details where views can observe them. Only userId is taken from
 * storage, once, when the store is built; the other fields start from fixed values.
 */
import { makeAutoObservable } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/textForm.ts";
import { localStore } from "#renderer/base/stores.ts";

export interface AnchorInfo {
  userId: string;
  mainUserId: string;
  anchorLevel: string;
}

/** The signed-in host. */
export class UserStore {
  userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  userNick = "";
  userAvatar = "";
  isLoginLoading = false;
  pxbankAccounts: readonly unknown[] = [];
  mainUserId = "";
  anchorLevel = "1";
  forceUpdateSymbol = 0;
  /** Guided tours, one entry a page. */
  guideConfigs: readonly unknown[] = [];

  constructor() {
    // Only assignments are observed, so the lists must be replaced and not changed in place.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  forceUpdate(): void {
    this.forceUpdateSymbol++;
  }
}
