import { clamp } from "lodash-es";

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

/**
 * The transform that a card of that size gets at first; later cards stay where the host has put them. It takes
 * the same share of an upright and a wide picture, and nothing of it lies outside.
 */
export function cardPlace(card: Size, programme: Size, wish: CardRestriction, isFirst: boolean) {
  const { scaleDefault = 1, centerX = 0.5, centerY = 0.2 } = wish;
  const { width, height } = programme;
  const wished = (scaleDefault * Math.min(width, height)) / DRAWN_FOR;
  const size = Math.min(wished, width / card.width, height / card.height);
  const scale = { x: size, y: size };
  if (!isFirst) return { scale };
  const along = (whole: number, center: number, length: number) => {
    const from = clamp(whole * center - (length / 2) * size, 0, whole - length * size);
    return Math.round(10 * from) / 10;
  };
  return {
    scale,
    位置: { x: along(width, centerX, card.width), y: along(height, centerY, card.height) },
  };
}
