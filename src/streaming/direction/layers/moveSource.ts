/*
 * Turns the drop of a list row into a move within the current scene. A drop on a row goes straight
 * to the scene's moveOrder; one beyond either end first looks up the outermost listed source as
 * its target. Both ways end in a DragMoveResult, which is logged and decides whether a group is
 * opened.
 */
import { DropPosition, SceneOrderMove } from "#common/sceneEditing.ts";
import { INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { DropPlace } from "#renderer/ui/dropPlace.ts";
import { DragMoveResult, type Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { directorStore } from "#streaming/state/directorStore.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** A row of the source list was let go there: the pictures follow. */
export function moveSource(activeId: string, { overId, position }: DropPlace): void {
  const scene = startedEngine().getCurrentScene();
  const activeSource = scene?.findSourceById(activeId);
  const overSource = scene?.findSourceById(overId);
  if (!scene || !activeSource || !overSource) return;
  const isBeyond =
    position === DropPosition.MORE_RANGE_TOP || position === DropPosition.MORE_RANGE_BOTTOM;
  // A row let go on itself stays, but beyond an end it may still move: d, from g(c d), ends up
  // behind the group.
  if (activeSource === overSource && !isBeyond) return;
  const result = isBeyond
    ? moveToEnd(scene, activeSource, position === DropPosition.MORE_RANGE_TOP)
    : scene.moveOrder({ activeSource, overSource, isTop: position === DropPosition.TOP });
  rendererLogger.info(
    `[handleDragEnd] activeName: ${activeSource.name}, overName: ${overSource.name}, 最终移动判定类型 ${result}.`,
  );
  // The row went into the group, which opens to show it there.
  if (result === DragMoveResult.A_NORMAL_O_GROUP) directorStore.setOpenList(overId, true);
}

/** Out of any group, to the top or bottom of what is listed; the program's own sources stay put. */
function moveToEnd(scene: Scene, activeSource: Source, isTop: boolean): DragMoveResult {
  const listed = scene.sources.filter(({ name }) => !name.includes(INVISIBLE_SOURCE_MARK));
  const overSource = listed.at(isTop ? 0 : -1);
  // Nothing is listed, or the source is already at that end.
  if (!overSource || overSource === activeSource) return DragMoveResult.NO_MOVE;
  const orderP = isTop ? SceneOrderMove.ORDER_MOVE_UP : SceneOrderMove.ORDER_MOVE_DOWN;
  const result = scene.moveOrder({ activeSource, overSource, isTop, orderP });
  if (result === DragMoveResult.ERROR_MOVE) return DragMoveResult.NO_MOVE;
  // Named by the side alone, not by what moveOrder returned, so a group at the end of the list is
  // not opened.
  return isTop ? DragMoveResult.A_IN_O_TOP : DragMoveResult.A_IN_O_BOTTOM;
}
