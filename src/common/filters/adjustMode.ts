/** How a slide show goes on: its `slide_mode`. */
export const AdjustMode = {
  MODE_MANUAL: "mode_manual",
  MODE_AUTO: "mode_auto",
} as const;
export type AdjustMode = (typeof AdjustMode)[keyof typeof AdjustMode];
