import { makeAutoObservable } from "mobx";

import type { WindowType } from "#common/windowType.ts";
import { COMMENT_PAGES, REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";

type CommentPage = (typeof COMMENT_PAGES)[number];
type RewardCard = (typeof REWARD_CARDS)[number];

/** Which panels of the live room stand in the workbench, and which in windows of their own. */
export class MovedPanels {
  comments: readonly CommentPage[] = COMMENT_PAGES;
  rewards: readonly RewardCard[] = REWARD_CARDS;
  /** The window in which gifts are seen now. */
  rewardWindow: WindowType | undefined = undefined;

  /** Windows that a panel can have. */
  readonly types: readonly WindowType[] = [
    ...COMMENT_PAGES.map(({ pageName }) => pageName),
    ...REWARD_CARDS.map(({ windowType }) => windowType),
  ];

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  moveOut(type: WindowType): void {
    this.comments = this.comments.filter(({ pageName }) => pageName !== type);
    if (!REWARD_CARDS.some(({ windowType }) => windowType === type)) return;
    this.rewards = this.rewards.filter(({ windowType }) => windowType !== type);
    this.rewardWindow = type;
  }

  /** Its window has closed. */
  takeBack(type: WindowType): void {
    const page = COMMENT_PAGES.find(({ pageName }) => pageName === type);
    if (page) this.comments = this.comments.length > 0 ? COMMENT_PAGES : [page];
    if (!REWARD_CARDS.some(({ windowType }) => windowType === type)) return;
    this.rewards = REWARD_CARDS;
    this.rewardWindow = undefined;
  }
}

export const movedPanels = new MovedPanels();
