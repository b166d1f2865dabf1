import { clamp } from "lodash-es";

import type { Box } from "#platform/media/programme/placement.ts";

/** Where the service wants a card; shares of the picture. */
export interface CardRestriction {
  scaleDefault?: number;
  centerX?: number;
  centerY?: number;
  editorArea?: unknown;
}
interface Size {
  width: number;
  height: number;
}

/** Cards are drawn for a programme whose shorter side is so long. */
const DRAWN_FOR = 720;
/** Between two cards, as a share of the shorter side. */
const GAP = 0.02;
/** Share of the height at which a card's middle stands there. */
const BELOW_FACE = 0.78;

/**
 * The transform that a card of that size gets at first; later cards stay where the host has put them. It takes
 * the same share of an upright and a wide picture, and nothing of it lies outside, nor over what is `taken`.
 */
export function cardPlace(
  card: Size,
  programme: Size,
  wish: CardRestriction,
  { isFirst, taken = [] }: { isFirst: boolean; taken?: readonly Box[] },
) {
  const { scaleDefault = 1, centerX = 0.5, centerY = 0.2 } = wish;
  const { width, height } = programme;
  const drawn = (scaleDefault * Math.min(width, height)) / DRAWN_FOR;
  const size = Math.min(drawn, width / card.width, height / card.height);
  const scale = { x: size, y: size };
  if (!isFirst) return { scale };
  const along = (whole: number, center: number, length: number) => {
    const from = clamp(whole * center - (length / 2) * size, 0, whole - length * size);
    return Math.round(10 * from) / 10;
  };
  const wished = {
    x: along(width, centerX, card.width),
    y: along(height, centerY, card.height),
    width: card.width * size,
    height: card.height * size,
  };
  return { scale, 位置: freePlace(wished, taken, programme) };
}

/** Above what stands there, else below the host's face, which is never covered for it; the wished one without any. */
export function freePlace(wished: Box, taken: readonly Box[], { width, height }: Size) {
  const gap = Math.round(GAP * Math.min(width, height));
  const above = taken.map((other) => other.y - gap - wished.height);
  const belowFace = Math.round(BELOW_FACE * height - wished.height / 2);
  const places = [wished.y, ...above, belowFace]
    .filter((y) => y >= 0 && y + wished.height <= height)
    .map((y) => ({ ...wished, y }));
  const { x, y } = places.find((place) => !taken.some((other) => overlap(place, other))) ?? wished;
  return { x, y };
}

const overlap = (one: Box, other: Box): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;
