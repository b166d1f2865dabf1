/** Names of events that pages send through the tracker. */

/** Files that a scene has lost; each with a count. */
export const MissingFileEvent = {
  MISS_FILE_CHOICE_TARGET_DIR_FILES_NUMBER: "MISS_FILE_CHOICE_TARGET_DIR_FILES_NUMBER",
  MISS_FILE_SET_SOURCE_FILE_SUCCESS: "MISS_FILE_SET_SOURCE_FILE_SUCCESS",
} as const;

export const ExceptionEvent = {
  VIOLATION: "VIOLATION",
  LIVE_REVIEW: "LIVE_REVIEW",
  LIVE_DETECT_DYNAMIC: "LIVE_DETECT_DYNAMIC",
  SLIDE_CONTROL: "SLIDE_CONTROL",
  TIMER_SOURCE_APPLY: "TIMER_SOURCE_APPLY",
  NATIVE_RENDER_DEGRADE: "NATIVE_RENDER_DEGRADE",
} as const;
