/** What the voice playout reports. */
export const AudioPlayoutEvent = {
  AUDIO_PLAYOUT_PLAY_START: 0,
  AUDIO_PLAYOUT_PLAY_END: 1,
  AUDIO_PLAYOUT_DEVICE_ERROR: 2,
  AUDIO_PLAYOUT_TTS_ERROR: 3,
  AUDIO_PLAYOUT_UNKNOWN_ERROR: 4,
} as const;
export type AudioPlayoutEvent = (typeof AudioPlayoutEvent)[keyof typeof AudioPlayoutEvent];
