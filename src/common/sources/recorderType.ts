/** What a source's own recorder takes. */
export const RecorderType = {
  OVLIVE_RECORDER_TYPE_VIDEO_CAPTURE: 0,
} as const;
export type RecorderType = (typeof RecorderType)[keyof typeof RecorderType];
