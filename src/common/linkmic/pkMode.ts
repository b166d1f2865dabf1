/** Names of the PK forms. */
export const PkMode = {
  MULTI_PK: "multiPk",
} as const;
export type PkMode = (typeof PkMode)[keyof typeof PkMode];
