import { drawScaled, upright } from "#platform/media/engine/pixels/drawing.ts";
import { blitter, bytes, clear } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { shrinkOf } from "#platform/media/engine/sources/loadPicture.ts";
import type { Size } from "#platform/media/programme/placement.ts";

/**
 * The picture as large as fits into the box, in its middle; nothing around it. A large box has no more
 * pixels than any picture: they only cost time in each transition.
 */
export function fitInto(box: Size, { picture, columns, rows }: Texture): Texture {
  const result = new Texture();
  const shrink = shrinkOf(box);
  const [wide, high] = [Math.ceil(box.width * shrink), Math.ceil(box.height * shrink)];
  const target = result.prepare(wide, high, true);
  clear(target);
  if (picture && columns > 0) {
    const factor = Math.min(wide / columns, high / rows);
    const [width, height] = [columns * factor, rows * factor];
    const [x, y] = [(wide - width) / 2, (high - height) / 2];
    const from = { x: 0, y: 0, width: columns, height: rows };
    drawScaled(target, picture, upright(from, { x, y, width, height }));
  }
  result.touch(box.width, box.height);
  return result;
}

/** How far the old slide and the new one have moved, in widths of the frame. */
const moves: Partial<Record<string, (progress: number) => readonly [old: number, next: number]>> = {
  slide: (progress) => [-progress, 1 - progress],
  swipe: (progress) => [0, 1 - progress],
  cut: () => [-1, 0],
};

/** Any other transition fades. */
export function drawBetween(
  into: Texture,
  old: Texture,
  next: Texture,
  transition: string,
  progress: number,
): void {
  const [from, to] = [old.picture, next.picture];
  if (!to) return;
  const target = into.prepare(next.columns, next.rows, true);
  if (progress === 1 || !from) bytes.copyWithin(target.y, to.y, to.y + to.size);
  else if (moves[transition]) {
    const all = { x: 0, y: 0, width: target.width, height: target.height };
    const [oldBy, nextBy] = moves[transition](progress);
    clear(target);
    drawScaled(target, from, upright(all, { ...all, x: Math.round(oldBy * all.width) }));
    drawScaled(target, to, upright(all, { ...all, x: Math.round(nextBy * all.width) }));
  } else blitter.mix(from.y, to.y, Math.round(255 * progress), target.y, target.size);
  into.touch(next.width, next.height);
}
