/** What the stream's sound is tuned for. */
export const AudioMode = {
  NOMAL_MODE: 0,
  MUSIC_MODE: 1,
} as const;
export type AudioMode = (typeof AudioMode)[keyof typeof AudioMode];
