/** Where an arrow key moves the selected source. */
export const NudgeDirection = {
  MOVE_UP: 0,
  MOVE_DOWN: 1,
  MOVE_LEFT: 2,
  MOVE_RIGHT: 3,
} as const;
export type NudgeDirection = (typeof NudgeDirection)[keyof typeof NudgeDirection];
