/** Channels of the stream's sound; the number is their count. */
export const AudioChannels = {
  SINGLE: 1,
  DOUBLE: 2,
} as const;
export type AudioChannels = (typeof AudioChannels)[keyof typeof AudioChannels];
