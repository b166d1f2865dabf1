/** Mode of a pasted card from the service: its picture is used only in mode ENABLE. */
export const EnableState = {
  ENABLE: 0,
  UNABLE: 1,
} as const;
export type EnableState = (typeof EnableState)[keyof typeof EnableState];
