/** At which stage a source's frame is taken. */
export const SourceFrameStage = {
  SOURCE_COLLECT: 0,
  SOURCE_PRE_TICK: 1,
  SOURCE_PRE_RENDER: 2,
} as const;
export type SourceFrameStage = (typeof SourceFrameStage)[keyof typeof SourceFrameStage];
