import {
  BEAUTY_FILTER,
  COLOR_ENHANCE_FILTER,
  GREEN_SCREEN_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";

export const FilterTypeName = {
  MY_FILTER: BEAUTY_FILTER,
  PUHUI_FILTER,
  COLOR_FILTER: COLOR_ENHANCE_FILTER,
  GREEN_FILTER: GREEN_SCREEN_FILTER,
} as const;
export type FilterTypeName = (typeof FilterTypeName)[keyof typeof FilterTypeName];
