import { makeAutoObservable, observableRef } from "mobx";

import { beforeLiveDetectStore, duringLiveDetectStore } from "#renderer/base/stores.ts";
import { ExceptionDetectStore } from "#renderer/diagnosis/exceptionDetectStore.ts";
import { type RoomStatus, RoomStatusDetailTab as Tab } from "#windows/roomStatus.ts";

/** What the service says about findings, as the workbench has left it in the stores. */
export const detectConfig = new ExceptionDetectStore();

function readConfig(): void {
  detectConfig.getBeforeLiveDetectConfig();
  detectConfig.getDuringLiveDetectConfig();
}

const NO_EFFECTS = { isOpenBlurAI: false, isOpenCameraMeiZhuang: false };

/** The part of the window that is shown, and the newest figures. */
class RoomStatusStore {
  tab: Tab = Tab.STATUS;
  figures: RoomStatus | undefined = undefined;
  /** The costly effects that were on when the window opened. */
  effects = NO_EFFECTS;
  /** Before a live the host can have everything examined, later he reads what went wrong. */
  isBeforeLive = beforeLiveDetectStore.get("showEntry");

  constructor() {
    makeAutoObservable(this, { figures: observableRef }, { autoBind: true });
  }

  get hasDiagnosis(): boolean {
    return this.isBeforeLive && detectConfig.beforeLiveDetectConfig !== undefined;
  }

  get hasReminders(): boolean {
    return !this.isBeforeLive && detectConfig.duringLiveDetectConfig !== undefined;
  }

  /** Returns what ends it. */
  follow(): () => void {
    readConfig();
    const ends = [
      beforeLiveDetectStore.onDidChange("showEntry", (isShown) => this.setBeforeLive(isShown)),
      beforeLiveDetectStore.onDidChange("config", readConfig),
      duringLiveDetectStore.onDidChange("config", readConfig),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  open(tab: Tab | undefined, effects: typeof NO_EFFECTS | undefined): void {
    this.tab = tab ?? Tab.STATUS;
    this.effects = effects ?? NO_EFFECTS;
  }

  setTab(tab: string | null): void {
    if (tab) this.tab = tab as Tab;
  }

  /** The host has switched it off. */
  forgetEffect(effect: keyof typeof NO_EFFECTS): void {
    this.effects = { ...this.effects, [effect]: false };
  }

  setFigures(figures: RoomStatus): void {
    this.figures = figures;
  }

  /** Diagnosis and reminders take each other's place. */
  setBeforeLive(isBeforeLive: boolean): void {
    this.isBeforeLive = isBeforeLive;
    if (isBeforeLive && this.tab === Tab.DETECT)
      this.tab = this.hasDiagnosis ? Tab.BEFORE_LIVE_DETECT : Tab.STATUS;
    else if (!isBeforeLive && this.tab === Tab.BEFORE_LIVE_DETECT)
      this.tab = this.hasReminders ? Tab.DETECT : Tab.STATUS;
  }
}

export const roomStatusStore = new RoomStatusStore();
