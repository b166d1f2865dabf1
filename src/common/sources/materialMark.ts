/** Marks that the material service puts on a material. */
export const MaterialMark = {
  AUDIO: "2",
  AREA: "4",
  NEW: "8",
  RECOMMEND: "16",
} as const;
export type MaterialMark = (typeof MaterialMark)[keyof typeof MaterialMark];
