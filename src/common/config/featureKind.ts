/** Features checked against each other before use (hot stream, link-mic, pure stream). */
export const FeatureKind = {
  HOT_STREAM: 0,
  LINK_MIC: 1,
  PURE_FLOW: 2,
} as const;
export type FeatureKind = (typeof FeatureKind)[keyof typeof FeatureKind];
