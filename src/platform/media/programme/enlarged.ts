import type {
  DragLimit,
  Item,
  Programme,
  Scene,
  Transform,
  TurnedPlace,
} from "#platform/media/programme/programme.ts";

/** The programme for a base picture of another size: viewers see everything where it was. */
export function enlarged(programme: Programme, factor: number): Programme {
  const enlargeScene = (scene: Scene): Scene =>
    scene.internal
      ? scene
      : { ...scene, items: scene.items.map((item) => enlargeItem(item, factor)) };
  return {
    ...programme,
    scenes: programme.scenes.map(enlargeScene),
    ...(programme.output && { output: enlargeScene(programme.output) }),
  };
}

function enlargeItem(item: Item, factor: number): Item {
  const { transform, dragLimit, turned, members } = item;
  return {
    ...item,
    transform: enlargedTransform(transform, factor),
    ...(dragLimit && { dragLimit: enlargedLimit(dragLimit, factor) }),
    ...(turned && { turned: enlargedPlace(turned, factor) }),
    ...(members && { members: members.map((member) => enlargeItem(member, factor)) }),
  };
}

export const enlargedTransform = (transform: Transform, factor: number): Transform => ({
  ...transform,
  x: transform.x * factor,
  y: transform.y * factor,
  scaleX: transform.scaleX * factor,
  scaleY: transform.scaleY * factor,
  boundsWidth: transform.boundsWidth * factor,
  boundsHeight: transform.boundsHeight * factor,
});

export function enlargedLimit(limit: DragLimit, across: number, down = across): DragLimit {
  if (!limit.area) return limit;
  const { x, y, width, height } = limit.area;
  const area = { x: x * across, y: y * down, width: width * across, height: height * down };
  return { ...limit, area };
}

/** What the place has become stays comparable with it; one that is still sought begins from the new size. */
function enlargedPlace(
  { before, screen, after, ...others }: TurnedPlace,
  factor: number,
): TurnedPlace {
  if (after) return { before, screen, after: enlargedTransform(after, factor) };
  return {
    ...others,
    before: enlargedTransform(before, factor),
    screen: { width: screen.width * factor, height: screen.height * factor },
  };
}
