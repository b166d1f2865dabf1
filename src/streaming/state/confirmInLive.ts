import { reaction } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { confirm, type ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** A question about the current live: nobody is asked any more when the service has ended it meanwhile. */
export async function confirmInLive(options: ConfirmOptions): Promise<DialogResult> {
  const { streaming, dialog } = rootStore();
  const timestamp = Date.now();
  const endWatch = reaction(
    () => streaming.currentLiveDetail?.id,
    () => dialog.hideConfirm(DialogResult.close, timestamp),
  );
  const answer = await confirm({ ...options, timestamp });
  endWatch();
  return answer;
}
