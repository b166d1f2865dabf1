import { WindowType } from "#common/windowType.ts";

/** What the live room shows, and the names it goes by. */

/** The first card stands alone in the reward-detail window, the second in the reward-rank window. */
export const REWARD_CARDS = [
  { key: "GiftDetailCard", name: "礼物明细", windowType: WindowType.REWARD_DETAIL },
  { key: "GiftRankCard", name: "助力榜单", windowType: WindowType.REWARD_RANK },
] as const;

/** The first list stands alone in the comment window, the second in the audience windows. */
export const COMMENT_PAGES = [
  { key: "评论", label: "互动消息", pageName: WindowType.COMMENT_PAGE },
  { key: "活跃用户", label: "活跃用户", pageName: WindowType.ACTIVE_USER_PAGE },
] as const;

/** What viewers do that the voice broadcast reads out. */
export const MessageKind = { COMMENT: 0, ENTER: 1, LINKMIC: 2 } as const;
export type MessageKind = (typeof MessageKind)[keyof typeof MessageKind];

/** Which comments a query asks for. */
export const CommentType = { ANCHOR: 1, PUBLIC: 2, ASK: 3 } as const;
export type CommentType = (typeof CommentType)[keyof typeof CommentType];

/** Entries of the common title bar. */
export const HeaderEntry = {
  LIVE_MANAGER: "LIVE_MANAGER",
  LIVE_PLATFORM: "LIVE_PLATFORM",
  CUSTOM_SERVICE: "CUSTOM_SERVICE",
  MESSAGE: "MESSAGE",
} as const;
export type HeaderEntry = (typeof HeaderEntry)[keyof typeof HeaderEntry];

export const ExamineState = { EXAMINING: "4", EXAMINE_FAILED: "5" } as const;
export type ExamineState = (typeof ExamineState)[keyof typeof ExamineState];

export const CardTemplateType = { COMMON: "COMMON", BACKGROUND: "BACKGROUND" } as const;
export type CardTemplateType = (typeof CardTemplateType)[keyof typeof CardTemplateType];
