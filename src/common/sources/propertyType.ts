/** Of which type a property of a source or filter is. */
export const PropertyType = {
  INVALID: 0,
  BOOL: 1,
  INT: 2,
  FLOAT: 3,
  TEXT: 4,
  PATH: 5,
  LIST: 6,
  COLOR: 7,
  BUTTON: 8,
  FONT: 9,
  EDITABLE_LIST: 10,
  FRAME_RATE: 11,
  GROUP: 12,
} as const;
export type PropertyType = (typeof PropertyType)[keyof typeof PropertyType];
