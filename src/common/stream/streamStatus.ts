/** `streamStatus` of an entry of the host's live list. */
export const StreamStatus = {
  READY: 0,
  LIVING: 1,
  END: 2,
} as const;
export type StreamStatus = (typeof StreamStatus)[keyof typeof StreamStatus];
