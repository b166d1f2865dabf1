/** `roomStatus` of the current live detail. */
export const LiveRoomStatus = {
  READY: 0,
  LIVING: 1,
  END: 2,
  OUTDATED: 3,
} as const;
export type LiveRoomStatus = (typeof LiveRoomStatus)[keyof typeof LiveRoomStatus];
