/** Where a new source shows first while the director mode is on. */
export const SourceAddMode = {
  ONLY_PREVIEW: 0,
  ONLY_OUTPUT: 1,
} as const;
export type SourceAddMode = (typeof SourceAddMode)[keyof typeof SourceAddMode];
