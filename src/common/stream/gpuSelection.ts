/** Which graphics adapters are asked for. */
export const GpuSelection = {
  GPU_FORCE_DISCRETE: 0,
  GPU_FORCE_INTEGRATED: 1,
  GPU_ALL: 2,
} as const;
export type GpuSelection = (typeof GpuSelection)[keyof typeof GpuSelection];
