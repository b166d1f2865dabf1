/** Who takes part in a link-mic. */
export const LinkMicRole = {
  ANCHOR: 1,
  FANS: 2,
} as const;
export type LinkMicRole = (typeof LinkMicRole)[keyof typeof LinkMicRole];
