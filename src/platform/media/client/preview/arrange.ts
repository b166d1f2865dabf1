import { TransformAction } from "#common/transformAction.ts";
import { framed, mirrored, movedBy, turnedBy } from "#platform/media/client/preview/reshape.ts";
import {
  centerOf,
  type Change,
  partsOf,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import { boxOf } from "#platform/media/programme/placement.ts";
import {
  Alignment,
  Bounds,
  type Item,
  plainTransform,
  type Transform,
} from "#platform/media/programme/programme.ts";

/** The transform menu: what each entry does to an item. `copied` is what the host copied last. */
export function arrange(
  item: Item,
  action: TransformAction,
  stage: Pick<Stage, "sizeOf" | "width" | "height">,
  copied?: Transform,
): Change[] {
  switch (action) {
    case TransformAction.PASTE_TRANSFORM:
      return copied && !item.members ? [{ source: item.source, transform: copied }] : [];
    case TransformAction.RESET_TRANSFORM:
      return partsOf(item).map(({ source }) => ({ source, transform: plainTransform }));
    case TransformAction.ROTATE_90CW:
      return turnedBy(item, 90, stage);
    case TransformAction.OVLIVB_ROTATE_90CCW:
      return turnedBy(item, -90, stage);
    case TransformAction.ROTATE_180:
      return turnedBy(item, 180, stage);
    case TransformAction.FLIP_HORIZONTAL:
      return mirrored(item, "x", stage);
    case TransformAction.FLIP_VERTICAL:
      return mirrored(item, "y", stage);
    case TransformAction.FIT_SCREEN:
      return filling(item, Bounds.INSIDE, stage);
    case TransformAction.STRETCH_SCREEN:
      return filling(item, Bounds.STRETCH, stage);
    case TransformAction.CENTER_SCREEN:
      return centred(item, { x: true, y: true }, stage);
    case TransformAction.VERTICAL_CENTER:
      return centred(item, { x: false, y: true }, stage);
    case TransformAction.HORIZONTAL_CENTER:
      return centred(item, { x: true, y: false }, stage);
    default:
      return []; // copying and the editor are up to the caller
  }
}

/** By bounds, so that it also holds for the next picture of another size. A group is scaled once. */
function filling(
  item: Item,
  bounds: Bounds,
  stage: Pick<Stage, "sizeOf" | "width" | "height">,
): Change[] {
  const { width, height } = stage;
  if (!item.members) {
    const transform = {
      x: 0,
      y: 0,
      rotation: 0,
      alignment: Alignment.TOP_LEFT,
      bounds,
      boundsAlignment: Alignment.CENTER,
      boundsWidth: width,
      boundsHeight: height,
    };
    return [{ source: item.source, transform }];
  }
  const box = boxOf(item, stage.sizeOf);
  if (!box) return [];
  const factor = Math.min(width / box.width, height / box.height);
  const size = { width: box.width * factor, height: box.height * factor };
  const place = { x: (width - size.width) / 2, y: (height - size.height) / 2 };
  return framed(item, { ...place, ...size }, stage);
}

function centred(
  item: Item,
  axes: { x: boolean; y: boolean },
  { sizeOf, width, height }: Pick<Stage, "sizeOf" | "width" | "height">,
): Change[] {
  const box = boxOf(item, sizeOf);
  if (!box) return [];
  const { x, y } = centerOf(box);
  return movedBy(item, { x: axes.x ? width / 2 - x : 0, y: axes.y ? height / 2 - y : 0 });
}
