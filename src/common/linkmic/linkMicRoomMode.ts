/** How a link-mic room is put together. */
export const LinkMicRoomMode = {
  ANCHOR_FANS: 0,
  FANS_ANCHOR: 1,
  SIDE_BY_SIDED: 2,
  MULTI_HOST: 3,
} as const;
export type LinkMicRoomMode = (typeof LinkMicRoomMode)[keyof typeof LinkMicRoomMode];
