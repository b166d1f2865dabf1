import { reaction } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { confirm, type ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/**
 * A question about the current live: nobody is asked any more when the service has ended it meanwhile, nor when
 * `isAsked` holds no more.
 */
export async function confirmInLive(
  options: ConfirmOptions,
  isAsked: () => boolean = () => true,
): Promise<DialogResult> {
  const { streaming, dialog } = rootStore();
  const timestamp = Date.now();
  const endWatch = reaction(
    () => `${streaming.currentLiveDetail?.id} ${isAsked()}`,
    () => dialog.hideConfirm(DialogResult.close, timestamp),
  );
  const answer = await confirm({ ...options, timestamp });
  endWatch();
  return answer;
}
