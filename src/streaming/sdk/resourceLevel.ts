/** The class of resources that a live was given. */
export const ResourceLevel = {
  E_RESOURCE_LEVEL_LOW: 1,
  E_RESOURCE_LEVEL_MIDDLE: 2,
  E_RESOURCE_LEVEL_HIGH: 3,
  E_RESOURCE_LEVEL_HIGHEST: 4,
} as const;
export type ResourceLevel = (typeof ResourceLevel)[keyof typeof ResourceLevel];
