import { drawScaled, lay, upright } from "#platform/media/engine/pixels/drawing.ts";
import {
  clear,
  freePicture,
  newPicture,
  type Picture,
} from "#platform/media/engine/pixels/picture.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";

/** Kept from call to call: surfaces ask for the same sizes again and again. */
const kept = new Map<string, { picture: Picture; texture?: Texture; version?: number }>();
const MOST_KEPT = 8;

/**
 * The whole texture in that size, opaque: what is transparent lies over black. To be used before the
 * next call.
 */
export function pictureIn(texture: Texture, width: number, height: number): Picture | undefined {
  const halvings = Math.max(0, Math.floor(Math.log2(texture.columns / width)));
  const source = texture.reduced(halvings);
  if (!source) return undefined;
  if (source.width === width && source.height === height && !source.alpha) return source;

  const result = keptPicture(width, height, false);
  if (result.texture === texture && result.version === texture.version) return result.picture;
  const part = 2 ** halvings;
  const from = { x: 0, y: 0, width: texture.columns / part, height: texture.rows / part };
  const to = { x: 0, y: 0, width, height };
  const placement = upright(from, to);
  if (source.alpha) {
    const layer = keptPicture(width, height, true).picture;
    drawScaled(layer, source, placement);
    clear(result.picture);
    lay(result.picture, layer, to);
  } else drawScaled(result.picture, source, placement);
  result.texture = texture;
  result.version = texture.version;
  return result.picture;
}

function keptPicture(width: number, height: number, hasAlpha: boolean) {
  const key = `${width} ${height} ${hasAlpha}`;
  const entry = kept.get(key) ?? { picture: newPicture(width, height, hasAlpha) };
  kept.delete(key);
  kept.set(key, entry); // the last used at the end
  const [oldest] = kept;
  if (kept.size > MOST_KEPT && oldest) {
    freePicture(oldest[1].picture);
    kept.delete(oldest[0]);
  }
  return entry;
}
