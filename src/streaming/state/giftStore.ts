import { makeAutoObservable } from "mobx";

import { GiftAlphaVideoType } from "#streaming/state/giftKinds.ts";

export interface ShownGift {
  readonly nickName?: string;
  readonly giftName?: string;
  readonly giftCount?: number;
}

/** Whether films of gifts play, over which part of the window, and whose gift plays now. */
export class GiftStore {
  giftAlphaVideoEnable = false;
  giftAlphaVideoType: GiftAlphaVideoType = GiftAlphaVideoType.REWARD;
  /** Its words stand where its film plays. */
  currentGift: ShownGift | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  setGiftAlphaVideoEnable(isOn: boolean): void {
    this.giftAlphaVideoEnable = isOn;
  }

  setGiftAlphaVideoType(area: GiftAlphaVideoType): void {
    this.giftAlphaVideoType = area;
  }

  setCurrentGift(gift: ShownGift | undefined): void {
    this.currentGift = gift;
  }
}
