import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { notices } from "#windows/messages/anyWindow.ts";

export const noticeAnswers = answersTo(notices, {
  says: {
    [IpcChannel.SHOW_TOAST]: ({ status, content }) =>
      showToast({ status: status && status !== "error" ? "success" : status, content }),

    [IpcChannel.SEND_YQ_LOG]({ info, type, needLive }) {
      const { streaming, user } = rootStore();
      const live = streaming.currentLiveDetail;
      if (needLive && !live) return;
      const monitor_map_info = {
        ...fieldsOf(info["monitor_map_info"]),
        account_id: localStore.get(StoreKey.LOGIN_ID),
        live_id: live?.id,
        user_id: user.userId,
      };
      streaming.streamSdk?.sendPureLog({ ...info, monitor_map_info }, type);
    },
  },
  meanwhile: { [IpcChannel.SHOW_TOAST]: "done", [IpcChannel.SEND_YQ_LOG]: "done" },
});

export function showToast({ status, content }: Fields): void {
  if (status === "error") toast.error(textOf(content));
  else if (status === "success") toast.success(textOf(content));
  else toast.info(textOf(content));
}
