/** Colour type of a green-screen setting (default green). */
export const ChromaColor = {
  green: "0",
  blue: "1",
  red: "2",
  custom: "3",
} as const;
export type ChromaColor = (typeof ChromaColor)[keyof typeof ChromaColor];
