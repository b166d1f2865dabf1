import { throttle } from "lodash-es";
import { makeAutoObservable, observableRef } from "mobx";

import { type DetectedException, ExceptionTipType } from "#common/exceptions.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { detectConfig } from "#pages/roomStatus/roomStatusStore.ts";
import { duringLiveDetectStore } from "#renderer/base/stores.ts";
import type { DuringLiveTip } from "#renderer/diagnosis/detectConfig.ts";
import { exceptionDetectDefaults } from "#renderer/diagnosis/exceptionDetectDefaults.ts";
import {
  customTipConfig,
  isSameTip,
  windowTypeOfException,
} from "#renderer/diagnosis/exceptionDetectUtils.ts";

export const duringLiveOptions = () =>
  detectConfig.duringLiveDetectConfig?.options ?? exceptionDetectDefaults.options;

/** An exception's words; one that has none is not shown. */
export const tipOf = (exception: DetectedException): DuringLiveTip | undefined =>
  customTipConfig(exception) ??
  detectConfig.duringLiveDetectConfig?.tipConfigMap[
    textOf(exception.data?.tips_type ?? ExceptionTipType.NULL)
  ];

/** The newest first; of those that say the same to the host only the last one stays. */
function withArrived(
  listed: readonly DetectedException[],
  arrived: readonly DetectedException[],
  most: number,
): readonly DetectedException[] {
  const others = listed.filter((known) => !arrived.some((each) => isSameTip(known, each)));
  return [...arrived.toReversed(), ...others].slice(0, most);
}

/** What went wrong while the live runs. The list outlives the window, however that ends. */
class ReminderStore {
  list = duringLiveDetectStore.get("cachedDetectData");
  /** What is newer has not been read. */
  readUntil = duringLiveDetectStore.get("latestCheckedDetectTimestamp");
  /** In the order in which they came. */
  #arrived: readonly DetectedException[] = [];

  constructor() {
    makeAutoObservable(this, { list: observableRef }, { autoBind: true });
  }

  /** The others have no words. */
  get shown(): readonly DetectedException[] {
    return this.list.filter((exception) => tipOf(exception));
  }

  get unreadCount(): number {
    const readUntil = Number(this.readUntil ?? 0);
    return this.shown.filter(({ timestamp }) => Number(timestamp) > readUntil).length;
  }

  take(exceptions: readonly DetectedException[]): void {
    for (const exception of exceptions) {
      if (windowTypeOfException(exception.type) !== WindowType.ROOM_STATUS_DETAIL) continue;
      const stamped = { ...exception, timestamp: textOf(exception.timestamp ?? Date.now()) };
      this.#arrived = [...this.#arrived.filter((each) => !isSameTip(each, stamped)), stamped];
    }
    mergeSoon();
  }

  /** Another live: what went wrong in the one before is no longer of use. */
  beginAnew(): void {
    this.#arrived = [];
    this.list = [];
  }

  /** What came while the window was not there. */
  takePending(): void {
    this.take(duringLiveDetectStore.get("pendingDetectData"));
    duringLiveDetectStore.set("pendingDetectData", []);
  }

  merge(): void {
    if (this.#arrived.length === 0) return;
    this.list = withArrived(this.list, this.#arrived, duringLiveOptions().maxExceptionDetectSize);
    this.#arrived = [];
    duringLiveDetectStore.set("cachedDetectData", [...this.list]);
  }

  /** The host has had the list before him, up to this one. */
  markRead(newest: DetectedException["timestamp"]): void {
    if (newest === undefined) return;
    this.readUntil = textOf(newest);
    duringLiveDetectStore.set("latestCheckedDetectTimestamp", this.readUntil);
  }

  /** The window closes. */
  leave(): void {
    this.merge();
    markReadSoon.flush();
  }
}

export const reminderStore = new ReminderStore();

const mergeSoon = throttle(reminderStore.merge, 500, { leading: false });
export const markReadSoon = throttle(reminderStore.markRead, 1000);
