/** What is asked of a filter through its callback data. */
export const FilterDataRequest = {
  GET_PROPERTY: 100,
  GET_SETTING: 101,
} as const;
export type FilterDataRequest = (typeof FilterDataRequest)[keyof typeof FilterDataRequest];
