/** Actions of the green-screen filter, as its callback names them. */
export const FilterAction = {
  AUTO_ADJUST: 200,
  CAMERA_DEFAULT_FILTERS: 201,
} as const;
export type FilterAction = (typeof FilterAction)[keyof typeof FilterAction];
