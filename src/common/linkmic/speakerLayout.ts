/** `channel_format` of a capture card. */
export const SpeakerLayout = {
  SPEAKERS_UNKNOWN: 0,
  SPEAKERS_MONO: 1,
  SPEAKERS_STEREO: 2,
  SPEAKERS_2POINT1: 3,
  SPEAKERS_4POINT0: 4,
  SPEAKERS_4POINT1: 5,
  SPEAKERS_5POINT1: 6,
  SPEAKERS_7POINT1: 8,
} as const;
export type SpeakerLayout = (typeof SpeakerLayout)[keyof typeof SpeakerLayout];
