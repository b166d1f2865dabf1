import type { DisplayBox } from "#streaming/sdk/models/display.ts";

/** Under the pictures, for the host's own buttons. */
export const CONTROL_BAR = 60;
const USUAL_USERS = 6;
/** Whatever another host's program says of its room. */
const MOST_USERS = 20;

export interface LinkmicLayout {
  /** Where the host's picture would stand alone. */
  readonly origin: DisplayBox;
  /** Where it stands beside his guests. */
  readonly preview: DisplayBox;
  /** The guests' column at its right. */
  readonly guests: DisplayBox;
  readonly tileHeight: number;
  /** One for each seat, in the pixels of the host's own picture. */
  readonly seats: readonly DisplayBox[];
}

/** How many can be in the room beside the host; `maxUsers` counts him too. */
export function seatCount(isForSeveral: boolean, maxUsers: unknown): number {
  if (!isForSeveral) return 1;
  const most = Number(maxUsers ?? USUAL_USERS);
  return Math.max(1, Math.min(MOST_USERS, Number.isFinite(most) ? most : USUAL_USERS) - 1);
}

/**
 * One guest is as large as the host, several are squares; all pictures touch. `box` is the room that there
 * is for them and the buttons.
 */
export function layOutLinkmic(
  box: DisplayBox,
  seats: number,
  isForSeveral: boolean,
): LinkmicLayout {
  const { width, height } = box;
  const own = (height * 9) / 16;
  const tileHeight = Math.max(0, Math.floor(height / seats) - CONTROL_BAR / seats);
  const tileWidth = isForSeveral ? tileHeight : (tileHeight * 9) / 16;
  const previewWidth = Math.max(0, own - (CONTROL_BAR * 9) / 16);
  const preview = {
    x: box.x + (width - previewWidth - tileWidth) / 2,
    y: box.y,
    width: previewWidth,
    height: tileHeight * seats,
  };
  return {
    origin: { x: (width - own) / 2, y: 0, width: own, height },
    preview,
    guests: {
      x: preview.x + preview.width,
      y: preview.y,
      width: tileWidth,
      height: preview.height,
    },
    tileHeight,
    seats: Array.from({ length: seats }, (_, index) => ({
      x: previewWidth,
      y: index * tileHeight,
      width: tileWidth,
      height: tileHeight,
    })),
  };
}

/** Of that room as much as the pictures can fill: a narrow one leaves some above and below. */
export function fitLinkmic(box: DisplayBox, seats: number, isForSeveral: boolean): DisplayBox {
  const widthByHeight = 9 / 16 + (isForSeveral ? 1 / seats : 9 / 16);
  const height = Math.min(box.height, box.width / widthByHeight + CONTROL_BAR);
  return { ...box, y: box.y + (box.height - height) / 2, height };
}

/** On whole pixels, where pictures that touch leave no gap. */
export function onWholePixels({ x, y, width, height }: DisplayBox): DisplayBox {
  const [left, top] = [Math.round(x), Math.round(y)];
  return {
    x: left,
    y: top,
    width: Math.round(x + width) - left,
    height: Math.round(y + height) - top,
  };
}
