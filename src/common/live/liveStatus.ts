/** `liveStatus` returned by the live check and live info calls. */
export const LiveStatus = {
  NOT_EXIST: -1,
  LIVE: 0,
  END: 1,
  APPOINTMENT: 2,
  PAUSE: 3,
  NOTSTART: 4,
} as const;
export type LiveStatus = (typeof LiveStatus)[keyof typeof LiveStatus];
