/** Business type of an information card shown in the stream. */
export const CardBizType = {
  CUSTOM_CARD: "1",
  PRODUCT_CARD: "2",
  PASTER_REAL: "5",
} as const;
export type CardBizType = (typeof CardBizType)[keyof typeof CardBizType];
