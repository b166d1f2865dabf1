import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, isSameString } from "#common/text.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { dataOf } from "#renderer/remote/liveMessages/dispatch.ts";
import { showCard } from "#streaming/direction/goods/materialCards.ts";
import {
  removeAiBackground,
  updateAiDecorateBackground,
} from "#streaming/direction/greenScreen/aiDecoration.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { answer, type Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { AiDecorateStatus, AiDecorateTriggerType } from "#windows/aiDecoration.ts";

/** The room behind the host, as the decoration's window and the goods being explained choose it. */
export const aiDecoration: Handlers = {
  [IpcChannel.EVENT_AI_DECORATE_ENABLE]({ status }, message) {
    if (status === AiDecorateStatus.OPEN)
      answer(message, open() ? { status, card } : { status: AiDecorateStatus.CLOSE });
    else if (status === AiDecorateStatus.CLOSE) close();
  },
  [IpcChannel.EVENT_AI_DECORATE_BG]({ sourceInfo }) {
    showFirst(sourceInfo);
  },
  [IpcChannel.EVENT_AI_DECORATE_BG_LIST]: (_, { payload }) =>
    rootStore().streaming.setAIDecorateBgInfoList(Array.isArray(payload) ? payload : []),
  CHOOSE_CARD({ card: chosen, isNow }) {
    card = chosen ? fieldsOf(chosen) : undefined;
    isByHand = isSameString(isNow, true);
    updateCard();
  },
  [IpcChannel.EVENT_BM_LIVE_HIDE_TIMEPOINT]() {
    explained = undefined;
    if (!isByHand) updateCard();
  },
  [IpcChannel.EVENT_AI_DECORATE_UPDATE](_, { payload }) {
    const { itemId } = dataOf(payload as PushMessage);
    explained = itemId;
    const isOff = rootStore().streaming.aiDecorateStatus === AiDecorateStatus.CLOSE;
    const byHand =
      localStore.get(StoreKey.AI_DECORATE_TRIGGER_TYPE) === AiDecorateTriggerType.HAND_MOVE;
    if (isOff || byHand) return;
    updateCard();
    const list = localStore.get<Fields[]>(StoreKey.AI_DECORATE_BACKGROUND_INFO_LIST) ?? [];
    for (const info of list)
      if (isSameString(info["itemId"], itemId)) updateAiDecorateBackground(info);
  },
};

/** The host's card for goods: there as long as he wants it, or while goods are explained. */
let card: Fields | undefined;
let isByHand = false;
let isCardShown = false;
/** The goods that he talks about now. */
let explained: unknown;

function updateCard(): void {
  const isWanted = card !== undefined && (isByHand || explained !== undefined);
  if (!isWanted && !isCardShown) return; // another one may be the service's
  isCardShown = isWanted;
  showCard(CardBizType.PRODUCT_CARD, {
    liveId: rootStore().streaming.currentLiveDetail?.id,
    itemId: isByHand ? undefined : explained,
    materials: isWanted ? [{ url: card?.["url"] }] : [],
  });
}

function open(): boolean {
  const { streaming } = rootStore();
  const camera = streaming.getCurrentDefaultCamera();
  if (!camera) {
    rendererLogger.info("[AiDecorate]can't find target camera");
    return false;
  }
  streaming.setAIDecorateSourceId(camera.id);
  streaming.setAIDecorateStatus(AiDecorateStatus.OPEN);
  const kept = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_SOURCE);
  if (kept) showFirst(fieldsOf(kept)["sourceInfo"]);
  return true;
}

function close(): void {
  const { streaming } = rootStore();
  streaming.setAIDecorateStatus(AiDecorateStatus.CLOSE);
  streaming.setAIDecorateBgInfo(undefined);
  streaming.setAIDecorateSourceId(undefined);
  removeAiBackground();
  card = undefined;
  updateCard();
}

function showFirst(sourceInfo: unknown): void {
  const first: unknown = Array.isArray(sourceInfo) ? sourceInfo[0] : undefined;
  if (first) updateAiDecorateBackground(fieldsOf(first));
  else rendererLogger.info("[AiDecorate]no background");
}
