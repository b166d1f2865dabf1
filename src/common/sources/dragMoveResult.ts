/**
 * What a drag in the source list came to. A is the dragged source, O the one it was dropped on;
 * GROUP is a group, NORMAL a source outside any group, IN one inside a group.
 */
export const DragMoveResult = {
  NO_MOVE: "NO_MOVE",
  MORE_NO_MOVE: "MORE_NO_MOVE",
  ERROR_MOVE: "ERROR_MOVE",
  A_GROUP_O_IN: "A_GROUP_O_IN",
  A_NORMAL_O_IN: "A_NORMAL_O_IN",
  A_NORMAL_O_GROUP: "A_NORMAL_O_GROUP",
  A_IN_O_NORMAL: "A_IN_O_NORMAL",
  A_IN_O_GROUP: "A_IN_O_GROUP",
  A_IN_O_IN: "A_IN_O_IN",
  A_GROUP_O_GROUP: "A_GROUP_O_GROUP",
  A_GROUP_O_NORMAL: "A_GROUP_O_NORMAL",
  A_NORMAL_O_NORMAL: "A_NORMAL_O_NORMAL",
  A_IN_O_BOTTOM: "A_IN_O_BOTTOM",
  A_IN_O_TOP: "A_IN_O_TOP",
  A_IN_TO_TOP: "A_IN_TO_TOP",
  A_NORMAL_TO_TOP: "A_NORMAL_TO_TOP",
  A_IN_TO_BOTTOM: "A_IN_TO_BOTTOM",
  A_NORMAL_TO_BOTTOM: "A_NORMAL_TO_BOTTOM",
} as const;
export type DragMoveResult = (typeof DragMoveResult)[keyof typeof DragMoveResult];
