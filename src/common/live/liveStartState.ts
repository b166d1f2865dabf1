/** Whether a live was running when the engine went away. */
export const LiveStartState = {
  LIVE_NOT_START: 0,
  LIVE_STARTED: 1,
} as const;
export type LiveStartState = (typeof LiveStartState)[keyof typeof LiveStartState];
