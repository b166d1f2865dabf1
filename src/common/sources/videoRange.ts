/** `color_range` of a capture card. */
export const VideoRange = {
  VIDEO_RANGE_DEFAULT: 0,
  VIDEO_RANGE_PARTIAL: 1,
  VIDEO_RANGE_FULL: 2,
} as const;
export type VideoRange = (typeof VideoRange)[keyof typeof VideoRange];
