import { makeAutoObservable } from "mobx";

import type { DialogResult } from "#common/dialogResult.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { type ConfirmOptions, dialogStore } from "#renderer/ui/dialogStore.ts";

/** A card on which the host reads a correction aloud; the service asks for it. */
export interface AnchorErrorCorrection {
  title?: string;
  reason?: string;
  correctionDesc?: string;
  /** To be read aloud. */
  speakContent?: string;
  /** Seconds. */
  requireTime?: number;
  traceId?: string;
}

/**
 * Everything that stands over the workbench and waits for the host. Confirm dialogs are those of the
 * page: one queue, drawn by `mount`. The countdown and the correction card are drawn by `DialogModal`.
 */
export class WorkbenchDialogStore {
  /** The host is being asked elsewhere in the window; the preview takes no mouse meanwhile. */
  hasOriginModal = false;
  /** Set while "3, 2, 1" runs before a push. */
  countdowntimeData: { startTime: number } | undefined = undefined;
  anchorErrorCorrectionData: AnchorErrorCorrection | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Completes with the host's answer to this question, whoever else asks meanwhile. */
  doConfirm(
    options: ConfirmOptions,
    callback?: (result: DialogResult) => void,
  ): Promise<DialogResult> {
    return dialogStore.doConfirm(options, callback);
  }

  /** The dialog shown now. */
  get confirmData(): ConfirmOptions | undefined {
    return dialogStore.confirmData;
  }

  hideConfirm(result: DialogResult, timestamp?: number): void {
    dialogStore.hideConfirm(result, timestamp);
  }

  /** Whether anything stands over the workbench, countdown and card included. */
  hasConfirm(): boolean {
    return (
      dialogStore.hasConfirm() ||
      this.countdowntimeData !== undefined ||
      this.anchorErrorCorrectionData !== undefined
    );
  }

  /** Its end is an event of the page's own bus. */
  countdownStart(): void {
    this.countdowntimeData ??= { startTime: Date.now() };
  }

  /** Each counter on the page calls it; the first one ends the countdown. */
  countdownFinished(): void {
    if (!this.countdowntimeData) return;
    this.countdowntimeData = undefined;
    StreamingEventBus.emit("EVENT_COUNTDOWNTIME_OUT");
  }

  /** A newer card takes the place of the one shown. */
  showAnchorCorrection(card: AnchorErrorCorrection): void {
    this.anchorErrorCorrectionData = card;
  }

  hideAnchorCorrection(): void {
    this.anchorErrorCorrectionData = undefined;
  }
}
