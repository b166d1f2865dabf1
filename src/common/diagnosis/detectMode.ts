/** Why the engine looks the live over; it says so again with what it has found. */
export const DetectMode = {
  DEFAULT: 0,
  SLIENCE: 1,
  STREAMING: 2,
  COPILOT: 3,
  COPILOT_BY_SOURCE: 4,
} as const;
export type DetectMode = (typeof DetectMode)[keyof typeof DetectMode];
