/** What went wrong in a link-mic room. */
export const LinkMicErrorCode = {
  SUCCESS: 0,
  PARAMS_NULL: 1,
  RTC_ENGINE_NULL: 2,
  ROOM_NOT_INIT: 3,
  IS_IN_LINKING: 4,
  CREATE_STREAM_FAILED: 5,
  INIT_ROOM_FAILED: 6,
  STREAM_HAS_EXISTED: 7,
  USER_IS_NOT_IN_ROOM: 8,
  CHANNEL_ID_IS_EMPTY: 9,
  REMOTE_FIRST_AUDIO_FRAME_TIMEOUT: 110,
  REMOTE_FIRST_VIDEO_FRAME_TIMEOUT: 111,
  INVITE_REMOTE_FAILED: 118,
  ANSWER_REMOTE_FAILED: 119,
  LINKING_NEW_CALL: 120,
} as const;
export type LinkMicErrorCode = (typeof LinkMicErrorCode)[keyof typeof LinkMicErrorCode];
