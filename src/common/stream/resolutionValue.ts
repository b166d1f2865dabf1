/** The stream's size as plain numbers, as live settings and remote configuration give them. */
export const ResolutionValue = {
  RESOLUTION_VALUE_1080: 1080,
  RESOLUTION_VALUE_720: 720,
} as const;
export type ResolutionValue = (typeof ResolutionValue)[keyof typeof ResolutionValue];
