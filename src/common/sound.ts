/** Channels of the stream's sound; the number is their count. */
export const AudioChannels = {
  SINGLE: 1,
  DOUBLE: 2,
} as const;
export type AudioChannels = (typeof AudioChannels)[keyof typeof AudioChannels];

/** What the stream's sound is tuned for. */
export const AudioMode = {
  NOMAL_MODE: 0,
  MUSIC_MODE: 1,
} as const;
export type AudioMode = (typeof AudioMode)[keyof typeof AudioMode];

/** Whether a source is heard on this machine, in the programme, or in both. */
export const MonitoringType = {
  MONITOR_OFF: 0,
  MONITOR_ONLY: 1,
  MONITOR_AND_OUTPUT: 2,
} as const;
export type MonitoringType = (typeof MonitoringType)[keyof typeof MonitoringType];

/** What the voice playout reports. */
export const AudioPlayoutEvent = {
  AUDIO_PLAYOUT_PLAY_START: 0,
  AUDIO_PLAYOUT_PLAY_END: 1,
  AUDIO_PLAYOUT_DEVICE_ERROR: 2,
  AUDIO_PLAYOUT_TTS_ERROR: 3,
  AUDIO_PLAYOUT_UNKNOWN_ERROR: 4,
} as const;
export type AudioPlayoutEvent = (typeof AudioPlayoutEvent)[keyof typeof AudioPlayoutEvent];

/** A piece of the host's playlist, known by its file. */
export interface Piece {
  readonly name: string;
  /** Path of the file. */
  readonly url: string;
  /** Whole seconds. */
  readonly length: number;
}
