/** Who decides how the pictures of a link-mic room are laid out. */
export const LayoutControl = {
  AUTO: 0,
  CLIENT: 1,
  SERVER: 2,
} as const;
export type LayoutControl = (typeof LayoutControl)[keyof typeof LayoutControl];
