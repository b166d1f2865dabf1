/** BT.709 limited range, as all of the blitter's pictures have it; red, green and blue from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number];
export type Yuv = readonly [y: number, u: number, v: number];

export function toRgb([y, u, v]: Yuv): Rgb {
  const [l, b, r] = [(y - 16) / 219, (u - 128) / 224, (v - 128) / 224];
  return [l + 1.5748 * r, l - 0.1873 * b - 0.4681 * r, l + 1.8556 * b];
}

export function toYuv([red, green, blue]: Rgb): Yuv {
  const luma = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  return [
    16 + 219 * luma,
    128 + (224 * (blue - luma)) / 1.8556,
    128 + (224 * (red - luma)) / 1.5748,
  ];
}

/** A colour packed with red in the low byte. */
export function unpacked(colour: number): Rgb {
  return [(colour & 255) / 255, ((colour >> 8) & 255) / 255, ((colour >> 16) & 255) / 255];
}
