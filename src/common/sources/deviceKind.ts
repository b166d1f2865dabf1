/** The kind of device behind a volume control. */
export const DeviceKind = {
  INPUT: 0,
  OUTPUT: 1,
  AUDIO: 2,
  VIDEO: 3,
} as const;
export type DeviceKind = (typeof DeviceKind)[keyof typeof DeviceKind];
