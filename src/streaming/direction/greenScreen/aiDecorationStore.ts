import { makeAutoObservable } from "mobx";

import type { RoomPicture } from "#common/roomPicture.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { AiDecorateStatus } from "#windows/aiDecoration.ts";

/** The room behind the host: whether he has one, behind which camera, and by which source. */
class AiDecorationStore {
  aiDecorateSourceId: string | undefined = undefined;
  aiDecorateBgSourceId: string | undefined = undefined;
  aiDecorateBgInfo: RoomPicture | undefined = undefined;
  aiDecorateStatus: AiDecorateStatus = AiDecorateStatus.CLOSE;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  setAIDecorateSourceId(id: string | undefined): void {
    this.aiDecorateSourceId = id;
  }

  setAIDecorateStatus(status: AiDecorateStatus): void {
    this.aiDecorateStatus = status;
    localStore.set(StoreKey.AI_DECORATE_BACKGROUND_STATUS, status);
  }

  setAIDecorateBgSourceId(id: string | undefined): void {
    this.aiDecorateBgSourceId = id;
  }

  setAIDecorateBgInfo(info: RoomPicture | undefined): void {
    this.aiDecorateBgInfo = info;
  }
}

/** The window has one. */
export const aiDecorationStore = new AiDecorationStore();
