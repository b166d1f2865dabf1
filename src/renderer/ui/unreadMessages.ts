import { observable, runInAction } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Messages of the marketplace that the host has not read, as the title bar shows them. */
export const unreadMessages = observable({
  count: 0,
  /** The host has opened the message box since the last count. */
  seen: false,
});

/** Counts those of the signed-in host anew. On a failure the old count stays until the next time. */
export async function getMessageInfoList(): Promise<void> {
  const userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  if (!userId) return;
  try {
    const { result = [] } = await liveRoomApi.listConversationIds(userId);
    const counts = result.map(({ body }) =>
      Number.parseInt(textOf(body?.typeData?.sessionData?.nonReadNumber), 10),
    );
    const count = counts.reduce((sum, unread) => sum + (unread || 0), 0);
    runInAction(() => Object.assign(unreadMessages, { count, seen: false }));
  } catch (error) {
    rendererLogger.info("getMessageInfoList err", error);
  }
}
