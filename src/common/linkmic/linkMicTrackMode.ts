/** Which tracks of a link-mic partner are taken. */
export const LinkMicTrackMode = {
  VOICE_VIDEO: 0,
  VIDEO_ONLY: 1,
  VOICE_ONLY: 2,
  NO_VOICE_VIDEO: 3,
} as const;
export type LinkMicTrackMode = (typeof LinkMicTrackMode)[keyof typeof LinkMicTrackMode];
