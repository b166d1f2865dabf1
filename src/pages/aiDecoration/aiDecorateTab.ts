/** Tabs of the AI decoration window. */
export const AiDecorateTab = {
  BACKGROUND: "background",
  GOODS_INFO_CARD: "goodsInfoCard",
} as const;
export type AiDecorateTab = (typeof AiDecorateTab)[keyof typeof AiDecorateTab];
