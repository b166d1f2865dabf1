/** Which power-level table of the device power configuration applies. */
export const PowerKind = {
  CPU: "cpu",
  GPU: "gpu",
} as const;
export type PowerKind = (typeof PowerKind)[keyof typeof PowerKind];
