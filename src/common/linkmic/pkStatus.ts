/** Where a PK stands. */
export const PkStatus = {
  PkStatus_NULL: 0,
  PkStatus_Preparing: 1,
  PkStatus_Linking: 2,
  PkStatus_Ending: 3,
  PkStatus_BeforePreparing: 4,
} as const;
export type PkStatus = (typeof PkStatus)[keyof typeof PkStatus];
