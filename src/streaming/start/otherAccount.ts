import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

const TRIED_EVERY = 5000;

/**
 * Lives, rights and materials in this window are one host's. When his session has ended and somebody else
 * signs in, the window begins anew for that account; a live, a recording and the look back at it end first.
 * Returns what ends the watch.
 */
export function followLogin({ streaming }: RootStore): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const mayBegin = () => !reasonToStay() && streaming.shouldShowPreview;
  const beginAnew = async () => {
    const liveId = streaming.currentLiveDetail?.id;
    const isHisToo = mayBegin() && (!liveId || (await mayManage(liveId)));
    if (!mayBegin()) {
      timer = setTimeout(() => void beginAnew(), TRIED_EVERY);
      return;
    }
    rendererLogger.info("[streaming]another account has signed in");
    if (!isHisToo) localStore.deleteList([StoreKey.CURRENT_LIVE_DETAIL, StoreKey.CURRENT_LIVE_ID]);
    openWindow(ownWindow); // in place of all others: what the last host has open there is his
    tellMain(IpcChannel.RELOAD_WINDOW, ownWindow);
  };
  const endWatch = localStore.onDidChange(StoreKey.LOGIN_ID, (id, before) => {
    if (!textOf(id) || !textOf(before)) return; // he leaves, or this window's first host
    clearTimeout(timer);
    void beginAnew();
  });
  return () => {
    endWatch();
    clearTimeout(timer);
  };
}

/** A sub-account goes on with the live of its main account. */
const mayManage = (liveId: string) =>
  liveRoomApi.fetchLiveDetail({ liveId }).then(
    () => true,
    () => false,
  );
