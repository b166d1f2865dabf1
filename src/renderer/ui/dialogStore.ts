import { computed, makeObservable, observableRef } from "mobx";
import type { ReactNode } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { steadyNow } from "#common/steadyNow.ts";
import type { SettingOf } from "#common/stores.ts";

export const DialogTitleIcon = { INFO: "dialog-info", WARN: "dialog-warn" } as const;

/** What a confirm dialog shows; everything has a default. Another window may send it, as plain data. */
export interface ConfirmOptions {
  title?: string;
  /** It tells something or warns, also where it has two buttons. */
  titleIcon?: (typeof DialogTitleIcon)[keyof typeof DialogTitleIcon] | "";
  content?: ReactNode;
  subContent?: ReactNode;
  /** Rows under the content; both texts URI-encoded. */
  contentList?: readonly { title: string; desc: string }[];
  /** Address of a picture above the content; the dialog is 560 wide with it, 360 without. */
  contentIcon?: string;
  /** Below 0 the dialog is as high as its content. */
  height?: number;
  width?: number;
  /** Id of the element over whose middle it stands; else it is the window's. */
  over?: string;
  classNames?: { container?: string };

  /** The dialog of the highest rank is shown, the others wait. */
  order?: number;
  /** A later dialog closes this one instead of waiting. */
  canOverride?: boolean;
  /** Comes back with the answer to another window. */
  timestamp?: number;

  /** Default true: a cross that answers "close". */
  closable?: boolean;
  showFooter?: boolean;
  showFooterRight?: boolean;
  showOk?: boolean;
  okText?: string;
  showCancel?: boolean;
  cancelText?: string;
  /** What OK does cannot be undone: its word is red, and the cross has the focus. */
  danger?: boolean;

  checkboxText?: string;
  /** Key of the default store under which the check box is kept. */
  checkboxStorageKey?: SettingOf<boolean>;

  /** Seconds shown at the bottom while they run down. */
  countdowntime?: number;
  countdownText?: string;
  /** Answers "close" at the end. */
  autoCloseWhenCountdownEnd?: boolean;
}

interface Request {
  options: ConfirmOptions;
  /** Its countdown runs from here, also while it waits. */
  askedAt: number;
  answer(result: DialogResult): void;
}

/** The confirm dialogs of a page: one is shown, the others wait for their turn. */
export class DialogStore {
  /** In the order in which they are shown. */
  private requests: readonly Request[] = [];
  /** A request without a time of its own gets one, so that no dialog is taken for the last one. */
  private lastTime = 0;

  constructor() {
    makeObservable<DialogStore, "requests">(this, {
      requests: observableRef,
      confirmData: computed,
    });
  }

  /** Completes with the host's answer. */
  doConfirm(
    options: ConfirmOptions,
    callback?: (result: DialogResult) => void,
  ): Promise<DialogResult> {
    if (this.confirmData?.canOverride) this.hideConfirm(DialogResult.close);
    return new Promise((resolve) => {
      this.lastTime = Math.max(this.lastTime + 1, Date.now());
      const request: Request = {
        options: { ...options, timestamp: options.timestamp ?? this.lastTime },
        askedAt: steadyNow(),
        answer(result) {
          resolve(result);
          callback?.(result);
        },
      };
      this.requests = [...this.requests, request].toSorted((a, b) => rank(b) - rank(a));
    });
  }

  /** The dialog shown now. */
  get confirmData(): ConfirmOptions | undefined {
    return this.requests[0]?.options;
  }

  /** When it was asked, by the steady clock. */
  get askedAt(): number {
    return this.requests[0]?.askedAt ?? 0;
  }

  hasConfirm(): boolean {
    return this.requests.length > 0;
  }

  /** Answers the dialog shown now, or the one of that time wherever it waits; the next one follows. */
  hideConfirm(result: DialogResult, timestamp = this.confirmData?.timestamp): void {
    const answered = this.requests.find(({ options }) => options.timestamp === timestamp);
    this.requests = this.requests.filter((request) => request !== answered);
    answered?.answer(result);
  }
}

const rank = ({ options }: Request) => options.order ?? 1;

/** This page's dialogs; `mount` shows them. */
export const dialogStore = new DialogStore();

export const confirm = (options: ConfirmOptions) => dialogStore.doConfirm(options);
