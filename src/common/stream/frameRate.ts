/** Pictures a second as the stream settings name them. */
export const FrameRate = {
  FRAME_15FPS: 0,
  FRAME_20FPS: 1,
  FRAME_25FPS: 2,
  FRAME_30FPS: 3,
  FRAME_60FPS: 4,
} as const;
export type FrameRate = (typeof FrameRate)[keyof typeof FrameRate];

export const framesPerSecond: Readonly<Record<FrameRate, number>> = {
  [FrameRate.FRAME_15FPS]: 15,
  [FrameRate.FRAME_20FPS]: 20,
  [FrameRate.FRAME_25FPS]: 25,
  [FrameRate.FRAME_30FPS]: 30,
  [FrameRate.FRAME_60FPS]: 60,
};
