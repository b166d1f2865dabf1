import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, isSameString, textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Words of other windows: to the host, and to the service's statistics. */
export const notices: Handlers = {
  [IpcChannel.SHOW_TOAST]: ({ status, content }) =>
    showToast({ status: status && status !== "error" ? "success" : status, content }),

  [IpcChannel.SEND_YQ_LOG]({ info, type, needLive }) {
    const { streaming, user } = rootStore();
    const live = streaming.currentLiveDetail;
    if (isSameString(needLive, true) && !live) return;
    const event: Fields = fieldsOf(info);
    const monitor_map_info = {
      ...fieldsOf(event["monitor_map_info"]),
      account_id: localStore.get(StoreKey.LOGIN_ID),
      live_id: live?.id,
      user_id: user.userId,
    };
    streaming.streamSdk?.sendPureLog({ ...event, monitor_map_info }, textOf(type) || undefined);
  },
};

export function showToast({ status, content }: Fields): void {
  if (status === "error") toast.error(textOf(content));
  else if (status === "success") toast.success(textOf(content));
  else toast.info(textOf(content));
}
