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

/** Cards are drawn for a programme of this width. */
const DRAWN_FOR = 720;

/** The transform that a card of that size gets at first; later cards stay where the host has put them. */
export function cardPlace(card: Size, programme: Size, wish: CardRestriction, isFirst: boolean) {
  const { scaleDefault = 1, centerX = 0.5, centerY = 0.2 } = wish;
  const size = scaleDefault * (programme.width / DRAWN_FOR);
  const scale = { x: size, y: size };
  if (!isFirst) return { scale };
  const along = (whole: number, center: number, length: number) =>
    Math.round(10 * (whole * center - (length / 2) * size)) / 10;
  return {
    scale,
    位置: {
      x: along(programme.width, centerX, card.width),
      y: along(programme.height, centerY, card.height),
    },
  };
}
