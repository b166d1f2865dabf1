/** Why the push is ended. */
export const StopStreamReason = {
  OVLIVE_STOP_STREAM_REASON_NORMAL: 0,
  OVLIVE_STOP_STREAM_REASON_VYLN_ERROR: 1,
  OVLIVE_STOP_STREAM_REASON_EXTERNAL_ERROR: 2,
} as const;
export type StopStreamReason = (typeof StopStreamReason)[keyof typeof StopStreamReason];
