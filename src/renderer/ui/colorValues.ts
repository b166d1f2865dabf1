import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** Red, green and blue from 0 to 255, alpha from 0 to 1. */
export type RgbaList = readonly [red: number, green: number, blue: number, alpha: number];
export interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** What a colour that cannot be written becomes: nobody overlooks it. */
const UNWRITABLE = "#00FF00FF";
const hexPair = (value: number) => Math.round(value).toString(16).padStart(2, "0").toUpperCase();
const lies = (value: unknown, most: number) =>
  typeof value === "number" && value >= 0 && value <= most;

/** `#RRGGBBAA` in capitals. */
export function rgbaToHex(color: RgbaList): string {
  if (!Array.isArray(color) || color.length !== 4)
    throw new Error("Invalid input, expected an array of four elements.");
  const [red, green, blue, alpha] = color;
  const rounded = [red, green, blue].map(Math.round);
  if (!rounded.every((value) => lies(value, 255))) {
    const problem = "Invalid RGB values, they should be between 0 and 255.";
    rendererLogger.error(`${problem}[${rounded.join(",")}],${JSON.stringify(color)}`);
    return UNWRITABLE;
  }
  if (!lies(alpha, 1)) {
    const problem = "Invalid Alpha value, it should be between 0 and 1. Alpha: ";
    rendererLogger.error(`${problem}${alpha},${JSON.stringify(color)}`);
    return UNWRITABLE;
  }
  return `#${[...rounded, alpha * 255].map(hexPair).join("")}`;
}

/** Reads `#RRGGBB`, opaque unless an alpha is given, `#RRGGBBAA` and the short forms; fails on anything else. */
export function hexToRgba(text: string, alpha?: number): RgbaList {
  const digits = /^#?([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.exec(text.trim())?.[1];
  if (!digits) throw new Error(`"${text}" is no colour.`);
  const pairs = (digits.length > 4 ? digits : digits.replaceAll(/./g, "$&$&")).match(/../g) ?? [];
  const [red = 0, green = 0, blue = 0, opacity = 255] = pairs.map((pair) => parseInt(pair, 16));
  return [red, green, blue, alpha ?? opacity / 255];
}

export function rgbaArrayToObject([r, g, b, a]: RgbaList): Rgba {
  return { r, g, b, a };
}

/** The engine's form: red in the lowest byte, the opacity apart. */
export function rgbToInt([red, green, blue]: readonly number[]): number {
  return (red ?? 0) + ((green ?? 0) << 8) + ((blue ?? 0) << 16);
}

export function intToRgb(packed: number): [red: number, green: number, blue: number] {
  return [packed & 255, (packed >> 8) & 255, (packed >> 16) & 255];
}
