import { makeAutoObservable } from "mobx";

import { SchemaOpenType } from "#common/deepLinks.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** When a link asked for a live, for the log of how long it took. */
export interface SchemaLogInfo {
  logPreTime?: string;
  logUuid?: string;
  startTime?: string | number;
}

const CHOICE_LIMIT = 15_000;

/** The live that a link asked the window to choose; the host waits for it at most 15 s. */
export class SchemaStore {
  initLiveId = "";
  initLiveTimer: ReturnType<typeof setTimeout> | undefined = undefined;
  schemaOpenType: SchemaOpenType = SchemaOpenType.NORMAL;
  /** By the kind of link. */
  readonly logInfoMap = new Map<string, SchemaLogInfo>();

  constructor() {
    makeAutoObservable(this, { logInfoMap: false }, { autoBind: true, deep: false });
  }

  /** An empty id ends the waiting. */
  setInitLiveId(liveId: string): void {
    clearTimeout(this.initLiveTimer);
    this.initLiveId = liveId;
    this.initLiveTimer = liveId ? setTimeout(this.giveUp, CHOICE_LIMIT) : undefined;
  }

  private giveUp(): void {
    rendererLogger.info("[setInitLiveId timeout]");
    toast.error("自动选择超时");
    this.setInitLiveId("");
  }
}
