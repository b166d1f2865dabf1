import { DragMoveResult } from "#common/dragMoveResult.ts";
import { DropPosition } from "#common/dropPosition.ts";
import { OrderMove } from "#common/orderMove.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { DropPlace } from "#renderer/ui/dropPlace.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { directorStore } from "#streaming/direction/directorStore.ts";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";

/** A row of the source list was let go there: the pictures follow. */
export function moveSource(activeId: string, { overId, position }: DropPlace): void {
  const { streaming } = rootStore();
  const scene = streaming.streamSdk?.getCurrentScene();
  const activeSource = scene?.findSourceById(activeId);
  const overSource = scene?.findSourceById(overId);
  if (!scene || !activeSource || !overSource) return;
  const isBeyond =
    position === DropPosition.MORE_RANGE_TOP || position === DropPosition.MORE_RANGE_BOTTOM;
  if (isBeyond) {
    const isTop = position === DropPosition.MORE_RANGE_TOP;
    const orderP = isTop ? OrderMove.ORDER_MOVE_TOP : OrderMove.ORDER_MOVE_BOTTOM;
    scene.moveOrderToTopOrBottom({ activeSource, orderP });
  } else if (activeId !== overId) {
    const isTop = position === DropPosition.TOP;
    const result = scene.moveOrder({ activeSource, overSource, isTop });
    rendererLogger.info(
      `[handleDragEnd] activeName: ${activeSource.name}, overName: ${overSource.name}, 最终移动判定类型 ${result}.`,
    );
    if (result === DragMoveResult.A_NORMAL_O_GROUP) directorStore.setOpenList(overId, true);
  }
  sendPureStreamScene();
  streaming.forceUpdate();
}
