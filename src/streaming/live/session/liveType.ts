/** `liveType` of a stream start; an ordinary live passes none. */
export const LiveType = {
  DIGITAL_LIVE: 7,
} as const;
export type LiveType = (typeof LiveType)[keyof typeof LiveType];
