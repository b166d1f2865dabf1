import { TransformAction } from "#common/sceneEditing.ts";
import { framed, mirrored, movedBy, turnedBy } from "#platform/media/client/preview/reshape.ts";
import {
  centerOf,
  type Change,
  partsOf,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import { boxOf, type Size } from "#platform/media/programme/placement.ts";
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
  stage: ScreenStage,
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
      return fitted(item, stage);
    case TransformAction.STRETCH_SCREEN:
      return item.members ? fitted(item, stage) : filling(item, Bounds.STRETCH, stage);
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

type ScreenStage = Pick<Stage, "sizeOf" | "width" | "height">;

/** As large as the screen allows, in its middle. Its frame stays as tight as the picture. */
function fitted(item: Item, stage: ScreenStage): Change[] {
  const upright = item.members ? item : { ...item, transform: { ...item.transform, ...loose } };
  const box = boxOf(upright, stage.sizeOf);
  if (!box) return filling(item, Bounds.INSIDE, stage);
  const factor = Math.min(stage.width / box.width, stage.height / box.height);
  const [width, height] = [box.width * factor, box.height * factor];
  const place = { x: (stage.width - width) / 2, y: (stage.height - height) / 2, width, height };
  return framed(upright, place, stage).map(({ source, transform }) => ({
    source,
    transform: item.members ? transform : { ...loose, ...transform },
  }));
}

const loose = { rotation: 0, bounds: Bounds.NONE } as const;

/** By bounds, so that it also holds for the first picture and for later ones of another size. */
function filling({ source, members }: Item, bounds: Bounds, stage: ScreenStage): Change[] {
  if (members) return [];
  const transform = {
    x: 0,
    y: 0,
    rotation: 0,
    alignment: Alignment.TOP_LEFT,
    bounds,
    boundsAlignment: Alignment.CENTER,
    boundsWidth: stage.width,
    boundsHeight: stage.height,
  };
  return [{ source, transform }];
}

/** Its middle stays there as the picture comes and grows. */
function heldInMiddle({ source, members }: Item, { width, height }: Size): Change[] {
  const alignment = Alignment.CENTER;
  return members ? [] : [{ source, transform: { x: width / 2, y: height / 2, alignment } }];
}

function centred(
  item: Item,
  axes: { x: boolean; y: boolean },
  { sizeOf, width, height }: ScreenStage,
): Change[] {
  const box = boxOf(item, sizeOf);
  if (!box) return axes.x && axes.y ? heldInMiddle(item, { width, height }) : [];
  const { x, y } = centerOf(box);
  return movedBy(item, { x: axes.x ? width / 2 - x : 0, y: axes.y ? height / 2 - y : 0 });
}
