/** What a machine can be asked for; `MIN` and `MAX` are bounds, no abilities. */
export const DeviceAbility = {
  MIN: 0,
  OpenCl: 1,
  HardwareEncode: 2,
  Nvml: 3,
  MAX: 4,
} as const;
export type DeviceAbility = (typeof DeviceAbility)[keyof typeof DeviceAbility];
