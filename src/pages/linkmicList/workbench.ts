import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { linkmicList } from "#windows/linkmicList.ts";

export const workbench = workbenchOf(linkmicList);

export const currentLiveId = () => textOf(localStore.get(StoreKey.CURRENT_LIVE_ID));

let hasChosen = false;

/** The host has made his choice: the workbench calls, and the window goes. A second press calls nobody. */
export const callAndClose: typeof workbench.say = (event, given) => {
  if (hasChosen) return;
  hasChosen = true;
  workbench.say(event, given);
  closeThis();
};

/** Nobody calls himself; he is told. */
export function isOwnRoom(userId: string): boolean {
  const isOwn = isSameString(userId, localStore.get(StoreKey.LOGIN_ID));
  if (isOwn) toast.warning("不能邀请自己的直播间");
  return isOwn;
}

/** What the service says of a failed call, or nothing. */
export function reasonOf(error: unknown): string {
  return textOf(error instanceof Error ? error.message : error);
}
