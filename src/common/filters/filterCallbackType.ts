/** What a filter's callback carries. */
export const FilterCallbackType = {
  OVLIVE_QSTBEAUTY_YQ: 0,
  OVLIVE_QSTBEAUTY_BIZ_DATA: 1,
  OVLIVE_GREEN_SCREEN_CALLBACK: 2,
  OVLIVE_AFTER_QSTBEAUTY_SHARED_MEMORY: 3,
} as const;
export type FilterCallbackType = (typeof FilterCallbackType)[keyof typeof FilterCallbackType];
