/** Names under which single frames are taken. */
export const FrameSourceName = {
  CaptureVideo: "CaptureVideo",
} as const;
export type FrameSourceName = (typeof FrameSourceName)[keyof typeof FrameSourceName];
