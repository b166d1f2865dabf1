import { makeAutoObservable, observableRef, runInAction } from "mobx";

import { AiDecorateStatus } from "#common/filters/aiDecorateStatus.ts";
import { AiDecorateTriggerType } from "#common/filters/aiDecorateTriggerType.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { greenMaterialApi } from "#gateway/client/api/greenMaterialApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { aiDecoration, type RoomPicture } from "#windows/aiDecoration.ts";

const workbench = workbenchOf(aiDecoration);
const PICTURES = 50;

export const sendUsage = (arg1: string, monitor_map_info: object = {}) =>
  workbench.say(IpcChannel.SEND_YQ_LOG, {
    info: { event_id: "2101", page_name: "Page_Trace_Anchor_Live", arg1, monitor_map_info },
    type: "OriginalEvent",
    needLive: false,
  });

/** What the host has chosen, and the rooms that the service offers. */
class DecorationStore {
  isStart = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_STATUS) === AiDecorateStatus.OPEN;
  trigger: AiDecorateTriggerType =
    localStore.get(StoreKey.AI_DECORATE_TRIGGER_TYPE) === AiDecorateTriggerType.HAND_MOVE
      ? AiDecorateTriggerType.HAND_MOVE
      : AiDecorateTriggerType.MARK_AUTO;
  pictures: readonly RoomPicture[] | undefined = undefined;
  chosen = localStore.get<{ sourceInfo?: readonly RoomPicture[] }>(
    StoreKey.AI_DECORATE_BACKGROUND_SOURCE,
  )?.sourceInfo?.[0];

  constructor() {
    makeAutoObservable(
      this,
      { pictures: observableRef, chosen: observableRef },
      { autoBind: true },
    );
    workbench.on({
      [IpcChannel.EVENT_AI_DECORATE_ENABLE]: ({ status }) => {
        if (status !== AiDecorateStatus.CLOSE) return;
        runInAction(() => {
          this.isStart = false;
        });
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
    if (isStart) void this.refresh();
  }

  setTrigger(trigger: AiDecorateTriggerType): void {
    rendererLogger.info("[AIDecorate]展示模式切换", trigger);
    this.trigger = trigger;
    localStore.set(StoreKey.AI_DECORATE_TRIGGER_TYPE, trigger);
    const isAuto = trigger === AiDecorateTriggerType.MARK_AUTO;
    sendUsage(isAuto ? "mAIDecorateMarkAuto" : "mAIDecorateHandMove");
  }

  choose(picture: RoomPicture): void {
    this.chosen = picture;
    const sourceInfo = [picture];
    localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE, { sourceInfo });
    if (this.isStart) workbench.say(IpcChannel.EVENT_AI_DECORATE_BG, { sourceInfo });
  }

  async refresh(): Promise<void> {
    try {
      const wanted = { listType: "system", pageNum: 1, pageSize: PICTURES } as const;
      const { list = [] } = await greenMaterialApi.listMaterials(wanted);
      const pictures = list.map(({ id, title, url }) => ({ uniqueKey: id, title, url }));
      runInAction(() => {
        this.pictures = pictures;
      });
    } catch (error) {
      rendererLogger.error("[AIDecorate]list", error);
      runInAction(() => {
        this.pictures ??= [];
      });
    }
  }
}

export const decorationStore = new DecorationStore();
