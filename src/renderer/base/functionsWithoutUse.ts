import { createContext } from "react";

/** Ready for whoever needs them; nothing here asks for them yet. Whoever needs one moves it to its subject. */

/** Draws the image into the square around a circle, cut to the circle. */
export function drawCircleImage(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  image: CanvasImageSource,
): void {
  canvas.save();
  canvas.beginPath();
  canvas.arc(x + radius, y + radius, radius, 0, 2 * Math.PI);
  canvas.clip();
  canvas.drawImage(image, x, y, 2 * radius, 2 * radius);
  canvas.restore();
}

export function fillRoundedRect(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  colour: string,
): void {
  canvas.save();
  canvas.beginPath();
  canvas.roundRect(x, y, width, height, radius);
  canvas.fillStyle = colour;
  canvas.fill();
  canvas.restore();
}

/** Nothing unless both are numbers and b is not 0. */
export const safeMultiply = safely((a, b) => a * b);
export const safeDivide = safely((a, b) => a / b);

function safely(calculate: (a: number, b: number) => number) {
  return (a: unknown, b: unknown): number | undefined =>
    typeof a === "number" && typeof b === "number" && b !== 0 ? calculate(a, b) : undefined;
}

type Range = readonly [low: number, high: number];

/** A value of one range as that of another, snapped to whole steps from its low end. */
export function mapRange(
  value: number,
  [inLow, inHigh]: Range,
  [outLow, outHigh]: Range,
  step?: number,
): number {
  const mapped = outLow + ((value - inLow) / (inHigh - inLow)) * (outHigh - outLow);
  const snapped = step ? outLow + Math.round((mapped - outLow) / step) * step : mapped;
  return Math.min(Math.max(snapped, Math.min(outLow, outHigh)), Math.max(outLow, outHigh));
}

/**
 * One column for each index up to the longest list, null where a list has ended. With
 * `getUniqueKey` an element is left out of a column that has its key already.
 */
export function zipArrays<Item>(
  lists: readonly (readonly Item[])[],
  options: {
    keepNull?: boolean;
    getUniqueKey?: (item: Item, index: number, list: readonly Item[]) => unknown;
  } = {},
): (Item | null)[][] {
  const { keepNull = true, getUniqueKey } = options;
  const length = Math.max(0, ...lists.map((list) => list.length));
  return Array.from({ length }, (_, index) => {
    const seen = new Set<unknown>();
    const column: (Item | null)[] = [];
    for (const list of lists) {
      const item = list[index] ?? null;
      const key = item === null ? undefined : getUniqueKey?.(item, index, list);
      if (key && seen.has(key)) continue;
      seen.add(key);
      if (item !== null || keepNull) column.push(item);
    }
    return column;
  });
}

/** A copy of the list with the element at `from` moved to `to`. */
export function moveSourceByIndex<Item>(list: readonly Item[], from: number, to: number): Item[] {
  if (!Number.isInteger(from) || !Number.isInteger(to)) throw new Error("索引必须是整数");
  if (Math.min(from, to) < 0 || Math.max(from, to) >= list.length)
    throw new RangeError("无效的索引范围");
  const [item] = list.slice(from, from + 1);
  return list.toSpliced(from, 1).toSpliced(to, 0, item as Item);
}

/** What the components of the timer source's editor share. */
export const TimerSourceContext = createContext<Record<string, unknown>>({});

/** The texts of all text nodes that hold more than nothing, in document order. */
export function extractTextNodes(markup: string | Node): string[] {
  const root =
    typeof markup === "string" ? new DOMParser().parseFromString(markup, "text/html") : markup;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: string[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode.nodeValue ?? "");
  return texts.filter((text) => text.trim() !== "");
}
