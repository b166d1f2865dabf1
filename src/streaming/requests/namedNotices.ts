import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type MessageOrigin, windowMessenger } from "#renderer/base/windowMessenger.ts";
import { greenScreenAiAdjust } from "#streaming/direction/greenScreen/greenAdjust.ts";
import { sourceOf } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

type Notice = (data: readonly unknown[], from: MessageOrigin) => unknown;

const messenger = windowMessenger(WindowType.STREAMING);

/** What other windows ask of the workbench without waiting. Some hear of it later. */
export const namedNotices: Readonly<Record<string, Notice>> = {
  GREEN_AI_ADJUST: ([sourceId]) => void adjustGreenScreen(textOf(sourceId)),
};

/** For the camera that an editor shows; the assistant means the one in front. */
async function adjustGreenScreen(sourceId: string): Promise<void> {
  const camera = sourceId ? sourceOf({ sourceId }) : rootStore().streaming.getTopVisibleCamera();
  const id = camera?.id ?? sourceId;
  showLoading(id, true);
  const answer = await greenScreenAiAdjust(camera);
  showLoading(id, false);
  const asker = sourceId ? WindowType.SOURCE_EDIT : WindowType.AI_COPILOT;
  messenger.sendTo("GREEN_AI_ADJUST_CALLBACK", {
    data: [answer],
    windowParams: [asker, { sourceId }],
  });
}

/** Editors of these sources show that they wait. */
function showLoading(sourceId: string, isLoading: boolean): void {
  const key = StoreKey.GRENN_SCREEN_LOADING_SOURCE;
  const others = (localStore.get<readonly unknown[]>(key) ?? []).filter(
    (id) => !isSameString(id, sourceId),
  );
  localStore.set(key, isLoading ? [...others, sourceId] : others);
}
