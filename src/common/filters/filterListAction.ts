/** What a filter or source editor asks the workbench to do with one of a source's filters. */
export const FilterListAction = {
  DELETE: 0,
  TOGGLE_VISIBLE: 1,
  MOVE_UP: 2,
  MOVE_DOWN: 3,
  INIT: 4,
  UPDATE: 5,
} as const;
export type FilterListAction = (typeof FilterListAction)[keyof typeof FilterListAction];
