/** AI decoration on or off (stored in AI_DECORATE_BACKGROUND_STATUS). */
export const AiDecorateStatus = {
  OPEN: "open",
  CLOSE: "close",
} as const;
export type AiDecorateStatus = (typeof AiDecorateStatus)[keyof typeof AiDecorateStatus];
