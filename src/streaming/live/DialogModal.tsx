import { observer } from "mobx-react-lite";

import { ErrorCorrectionCard } from "#streaming/live/ErrorCorrectionCard.tsx";
import { useStore } from "#streaming/state/rootStore.tsx";

/** The correction card. Confirm dialogs draw themselves; the countdown before a push stands over the preview. */
export const DialogModal = observer(function DialogModal() {
  const card = useStore().dialog.anchorErrorCorrectionData;
  return card && <ErrorCorrectionCard key={card.traceId} card={card} />;
});
