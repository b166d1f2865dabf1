import { makeAutoObservable, observableRef, runInAction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { greenMaterialApi } from "#gateway/client/api/greenMaterialApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { Fetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { AiDecorateStatus, AiDecorateTriggerType, aiDecoration } from "#windows/aiDecoration.ts";

const workbench = workbenchOf(aiDecoration);
const PICTURES = 50;
/** The service's library of cards for goods. */
const CARDS = { materialGroupId: "COMMON", materialType: "100", materialCategoryId: "COMMON-0" };

/** What the host has chosen, and the rooms that the service offers. */
class DecorationStore {
  isStart = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_STATUS) === AiDecorateStatus.OPEN;
  trigger: AiDecorateTriggerType =
    localStore.get(StoreKey.AI_DECORATE_TRIGGER_TYPE) === AiDecorateTriggerType.HAND_MOVE
      ? AiDecorateTriggerType.HAND_MOVE
      : AiDecorateTriggerType.MARK_AUTO;
  readonly offered = new Fetching("[AIDecorate]list", queryOffered);
  chosenCard: RoomPicture | undefined = undefined;
  chosen = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_SOURCE)?.sourceInfo?.[0];

  constructor() {
    makeAutoObservable(
      this,
      {
        chosen: observableRef,
        chosenCard: observableRef,
      },
      { autoBind: true },
    );
    workbench.on({
      [IpcChannel.EVENT_AI_DECORATE_BG]: ({ sourceInfo: [shown] }) => {
        if (shown) runInAction(() => (this.chosen = shown));
      },
      [IpcChannel.EVENT_AI_DECORATE_ENABLE]: ({ status, card }) => {
        runInAction(() => {
          this.chosenCard ??= card;
          if (status === AiDecorateStatus.CLOSE) this.isStart = false;
        });
        if (status !== AiDecorateStatus.CLOSE) return;
        localStore.set(StoreKey.AI_DECORATE_BACKGROUND_STATUS, status);
        toast.error("当前场景未检测到摄像头，请先添加摄像头元素", { seconds: 5 });
      },
    });
  }

  /** The workbench follows what was chosen last time. */
  async open(): Promise<void> {
    await workbench.opened;
    sendUsage("mAIDecoratePageClick");
    this.tellStatus();
  }

  tellStatus(): void {
    const status = this.isStart ? AiDecorateStatus.OPEN : AiDecorateStatus.CLOSE;
    workbench.say(IpcChannel.EVENT_AI_DECORATE_ENABLE, { status });
    localStore.set(StoreKey.AI_DECORATE_BACKGROUND_STATUS, status);
  }

  toggle(isStart: boolean): void {
    const live = localStore.get(StoreKey.CURRENT_LIVE_ID);
    rendererLogger.info(`[AIDecorate]${isStart ? "startAIDecorate" : "stopProcess"}`, live);
    sendUsage(isStart ? "mAIDecorateOpen" : "mAIDecorateClose");
    this.isStart = isStart;
    this.tellStatus();
    if (isStart) void this.offered.load();
    else this.chosenCard = undefined;
  }

  setTrigger(trigger: AiDecorateTriggerType): void {
    rendererLogger.info("[AIDecorate]展示模式切换", trigger);
    this.trigger = trigger;
    localStore.set(StoreKey.AI_DECORATE_TRIGGER_TYPE, trigger);
    const isAuto = trigger === AiDecorateTriggerType.MARK_AUTO;
    sendUsage(isAuto ? "mAIDecorateMarkAuto" : "mAIDecorateHandMove");
    this.#tellCard();
  }

  /** The same one again takes it away. */
  chooseCard(card: RoomPicture): void {
    this.chosenCard = card.uniqueKey === this.chosenCard?.uniqueKey ? undefined : card;
    this.#tellCard();
  }

  #tellCard(): void {
    const isNow = this.trigger === AiDecorateTriggerType.HAND_MOVE;
    if (this.isStart) workbench.say("CHOOSE_CARD", { card: this.chosenCard ?? null, isNow });
  }

  choose(picture: RoomPicture): void {
    this.chosen = picture;
    const sourceInfo = [picture];
    localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE, { sourceInfo });
    if (this.isStart) workbench.say(IpcChannel.EVENT_AI_DECORATE_BG, { sourceInfo });
  }
}

interface Offered {
  readonly pictures: readonly RoomPicture[];
  readonly cards: readonly RoomPicture[];
}

/** The workbench learns which rooms belong to goods. */
async function queryOffered(): Promise<Offered> {
  const wanted = { listType: "system", pageNum: 1, pageSize: PICTURES } as const;
  const [{ list = [] }, { materialList = [] }] = await Promise.all([
    greenMaterialApi.listMaterials(wanted),
    liveRoomApi.listMaterials(CARDS),
  ]);
  const pictures = list.map(({ id, title, url, itemId }) => ({
    uniqueKey: id,
    title,
    url,
    itemId,
  }));
  const cards = materialList.map(({ tid, name, resourceUrl }) => ({
    uniqueKey: textOf(tid),
    title: textOf(name),
    url: resourceUrl,
  }));
  void workbench.opened.then(() =>
    workbench.say(
      IpcChannel.EVENT_AI_DECORATE_BG_LIST,
      pictures.filter(({ itemId }) => itemId),
    ),
  );
  return { pictures, cards };
}

export const decorationStore = new DecorationStore();
