import { IpcChannel } from "#common/ipcChannel.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { showCard } from "#streaming/direction/goods/materialCards.ts";
import {
  removeAiBackground,
  updateAiDecorateBackground,
} from "#streaming/direction/greenScreen/aiDecoration.ts";
import { aiDecorationStore } from "#streaming/direction/greenScreen/aiDecorationStore.ts";
import { tellOfHiddenBackground } from "#streaming/direction/greenScreen/greenScreen.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { aiDecoration, AiDecorateStatus, AiDecorateTriggerType } from "#windows/aiDecoration.ts";

/** The room behind the host, as the decoration's window and the goods being explained choose it. */
export const decorationAnswers = answersTo(aiDecoration, {
  says: {
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]({ status }, window) {
      if (status === AiDecorateStatus.CLOSE) close();
      else
        window.tell(
          IpcChannel.EVENT_AI_DECORATE_ENABLE,
          open() ? { status, card: chosen()?.card } : { status: AiDecorateStatus.CLOSE },
        );
    },
    [IpcChannel.EVENT_AI_DECORATE_BG]: ({ sourceInfo }) => showFirst(sourceInfo),
    [IpcChannel.EVENT_AI_DECORATE_BG_LIST]: (rooms) =>
      localStore.set(StoreKey.AI_DECORATE_BACKGROUND_INFO_LIST, rooms),
    CHOOSE_CARD({ card, isNow }) {
      if (card) localStore.set(StoreKey.AI_DECORATE_CARD, { card, isByHand: isNow });
      else localStore.delete(StoreKey.AI_DECORATE_CARD);
      updateCard();
    },
  },
  meanwhile: {
    [IpcChannel.EVENT_AI_DECORATE_BG_LIST]: "done",
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]: "kept",
  },
});

export const shownRoom = shownIn(aiDecoration, {
  [IpcChannel.EVENT_AI_DECORATE_BG]: () => {
    const { aiDecorateBgInfo: room } = aiDecorationStore;
    return { sourceInfo: room ? [room] : [] };
  },
});

/** The host explains these goods from now on, or none. */
export function decorateForGoods(itemId: unknown): void {
  explained = itemId;
  if (itemId === undefined) {
    if (!chosen()?.isByHand) updateCard();
    return;
  }
  const isOff = aiDecorationStore.aiDecorateStatus === AiDecorateStatus.CLOSE;
  const byHand =
    localStore.get(StoreKey.AI_DECORATE_TRIGGER_TYPE) === AiDecorateTriggerType.HAND_MOVE;
  if (isOff || byHand) return;
  updateCard();
  const rooms = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_INFO_LIST) ?? [];
  const room = rooms.find((each) => isSameString(each.itemId, itemId));
  if (room) updateAiDecorateBackground(room);
}

/** The host's card for goods: there as long as he wants it, or while goods are explained. */
const chosen = () => localStore.get(StoreKey.AI_DECORATE_CARD);
/** Also by a page before this one. */
const shownCards = new Set<CardBizType>(chosen()?.isByHand ? [CardBizType.CUSTOM_CARD] : []);
/** The goods that he talks about now. */
let explained: unknown;

/** What he shows by hand stays beside the card of goods that he explains, which comes and goes by itself. */
function updateCard(): void {
  const isByHand = chosen()?.isByHand === true;
  update(CardBizType.CUSTOM_CARD, isByHand);
  update(CardBizType.PRODUCT_CARD, !isByHand && explained !== undefined);
}

function update(kind: CardBizType, isDue: boolean): void {
  const { card, isByHand = false } = chosen() ?? {};
  const isWanted = card !== undefined && isDue;
  if (!isWanted && !shownCards.has(kind)) return; // another one may be the service's
  if (isWanted) shownCards.add(kind);
  else shownCards.delete(kind);
  showCard(kind, {
    liveId: rootStore().streaming.currentLiveDetail?.id,
    itemId: isByHand ? undefined : explained,
    materials: isWanted ? [{ url: card?.url }] : [],
  });
}

function open(): boolean {
  const camera = rootStore().streaming.getCurrentDefaultCamera();
  if (!camera) {
    rendererLogger.info("[AiDecorate]can't find target camera");
    return false;
  }
  aiDecorationStore.setAIDecorateSourceId(camera.id);
  aiDecorationStore.setAIDecorateStatus(AiDecorateStatus.OPEN);
  const kept = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_SOURCE);
  if (kept) showFirst(kept.sourceInfo);
  return true;
}

function close(): void {
  aiDecorationStore.setAIDecorateStatus(AiDecorateStatus.CLOSE);
  aiDecorationStore.setAIDecorateBgInfo(undefined);
  aiDecorationStore.setAIDecorateSourceId(undefined);
  removeAiBackground();
  localStore.delete(StoreKey.AI_DECORATE_CARD);
  updateCard();
}

function showFirst([first]: readonly RoomPicture[] = []): void {
  if (!first) rendererLogger.info("[AiDecorate]no background");
  else if (!rootStore().streaming.getCurrentDefaultCamera())
    toast.error("当前场景未检测到摄像头，请先添加摄像头元素");
  else if (updateAiDecorateBackground(first)) {
    const { aiDecorateSourceId = "" } = aiDecorationStore;
    tellOfHiddenBackground(startedEngine().getSourceById(aiDecorateSourceId));
  }
}
