/** Where a link-mic call stands. */
export const CallState = {
  CALLING: 0,
  CALLED: 1,
  CONNECTING: 2,
  CONNECTED: 3,
  TIMEOUT: 4,
  DENYED: 5,
  ENDED: 6,
} as const;
export type CallState = (typeof CallState)[keyof typeof CallState];
