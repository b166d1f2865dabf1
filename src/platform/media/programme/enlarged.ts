import type { DragLimit, Item, Programme, Scene } from "#platform/media/programme/programme.ts";

/** The programme for a base picture of another size: viewers see everything where it was. */
export function enlarged(programme: Programme, factor: number): Programme {
  const enlargeScene = (scene: Scene): Scene => ({
    ...scene,
    items: scene.items.map((item) => enlargeItem(item, factor)),
  });
  return {
    ...programme,
    scenes: programme.scenes.map(enlargeScene),
    ...(programme.output && { output: enlargeScene(programme.output) }),
  };
}

function enlargeItem(item: Item, factor: number): Item {
  const { transform, dragLimit, members } = item;
  return {
    ...item,
    transform: {
      ...transform,
      x: transform.x * factor,
      y: transform.y * factor,
      scaleX: transform.scaleX * factor,
      scaleY: transform.scaleY * factor,
      boundsWidth: transform.boundsWidth * factor,
      boundsHeight: transform.boundsHeight * factor,
    },
    ...(dragLimit && { dragLimit: enlargeLimit(dragLimit, factor) }),
    ...(members && { members: members.map((member) => enlargeItem(member, factor)) }),
  };
}

function enlargeLimit(limit: DragLimit, factor: number): DragLimit {
  if (!limit.area) return limit;
  const { x, y, width, height } = limit.area;
  const area = { x: x * factor, y: y * factor, width: width * factor, height: height * factor };
  return { ...limit, area };
}
