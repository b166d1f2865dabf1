/** Where a media source stands. */
export const MediaPlayState = {
  NONE: 0,
  PLAYING: 1,
  OPENING: 2,
  BUFFERING: 3,
  PAUSED: 4,
  STOPPED: 5,
  ENDED: 6,
  ERROR: 7,
} as const;
export type MediaPlayState = (typeof MediaPlayState)[keyof typeof MediaPlayState];
