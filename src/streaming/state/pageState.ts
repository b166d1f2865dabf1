import { makeAutoObservable } from "mobx";

import type { PageModules } from "#renderer/remote/queryModuleConfigs.ts";

/** Whether the host's account may be live at all. */
export interface SettleState {
  hasSettled: boolean;
  /** The service has answered. */
  loaded: boolean;
  /** He got the right while this page waited for it. */
  finishAfterPoll: boolean;
  accountId: string;
}

/** The module in which lives are made, edited and chosen. */
export interface LiveSelectorModule {
  name: string;
  url: readonly string[];
}

/** How far the workbench's start has come, and which of the page's own layers are open. */
export class PageState {
  /** The engine's last start has come to nothing. */
  hasFailed = false;
  settle: SettleState = { hasSettled: false, loaded: false, finishAfterPoll: false, accountId: "" };
  /** The service's modules by name, once they are known. */
  microModules: PageModules | undefined = undefined;
  /** The service has not told of them. */
  areModulesMissing = false;
  liveSelector: LiveSelectorModule | undefined = undefined;
  /** It is known whether the host has a live to choose, or he waits no longer for that. */
  areLivesKnown = false;
  selectorVisible = false;
  editVisible = false;
  /** The current live has rewards to show. */
  showReward = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  setSelectorVisible(visible: boolean): void {
    this.selectorVisible = visible;
  }

  setEditVisible(visible: boolean): void {
    this.editVisible = visible;
  }

  setShowReward(shown: boolean): void {
    this.showReward = shown;
  }
}

export const pageState = new PageState();
