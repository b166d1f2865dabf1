/** How a source took new settings; `CRASH` is a crashed camera driver. */
export const ExitKind = {
  NORMAL: 0,
  CRASH: 1,
} as const;
export type ExitKind = (typeof ExitKind)[keyof typeof ExitKind];
