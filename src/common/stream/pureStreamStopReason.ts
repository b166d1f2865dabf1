/** Why the engine wants the stream without overlays to end. */
export const PureStreamStopReason = {
  STOP_REASON_USER: 0,
  STOP_REASON_ERROR: 1,
  STOP_REASON_SYSTEM: 2,
  STOP_REASON_CPU: 3,
  STOP_REASON_NETWORK: 4,
} as const;
export type PureStreamStopReason = (typeof PureStreamStopReason)[keyof typeof PureStreamStopReason];
