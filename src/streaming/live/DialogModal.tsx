import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm, type ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { ErrorCorrectionCard } from "#streaming/live/ErrorCorrectionCard.tsx";
import { useStore } from "#streaming/state/rootStore.tsx";

/**
 * What other windows ask the host in the workbench, and the correction card. Confirm dialogs draw
 * themselves; the countdown before a push stands over the preview.
 */
export const DialogModal = observer(function DialogModal() {
  const { dialog, streaming } = useStore();
  useEffect(
    () =>
      shell.on(IpcChannel.SHOW_CONFIRM, (message) => {
        const { fromId, confirmData = {} } = (message ?? {}) as {
          fromId?: number;
          confirmData?: ConfirmOptions;
        };
        rendererLogger.info("[DialogModal]", IpcChannel.SHOW_CONFIRM, message);
        void confirm(confirmData).then((answer) =>
          shell.post(IpcChannel.SEND_TO_WINDOW_BY_ID, {
            targetId: fromId,
            fromId: streaming.currentWebContentId,
            event: IpcChannel.HIDE_CONFIRM,
            payload: { confirm: answer, timestamp: confirmData.timestamp },
          }),
        );
      }),
    [dialog, streaming],
  );
  const card = dialog.anchorErrorCorrectionData;
  return card && <ErrorCorrectionCard key={card.traceId} card={card} />;
});
