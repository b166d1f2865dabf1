/** Shares that each colour difference has in the three planes after the change from BT.709 to BT.601. */
const luma = { u: 0.101579, v: 0.196076 };
const ownShare = { u: 0.989854, v: 0.983398 };
const otherShare = { u: -0.110653, v: -0.072453 };

/**
 * Chromium keeps a copy of the picture on which a video pauses, forgets its colours and takes them for
 * BT.601. Changes an I420 picture of BT.709 in place, so that they are just that.
 */
export function toForgottenColours(picture: ArrayBuffer, width: number, height: number): void {
  const bytes = new Uint8ClampedArray(picture);
  const [columns, rows] = [width / 2, height / 2];
  const blue = width * height;
  const red = blue + columns * rows;
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const at = row * columns + column;
      const u = (bytes[blue + at] ?? 0) - 128;
      const v = (bytes[red + at] ?? 0) - 128;
      bytes[blue + at] = 128 + ownShare.u * u + otherShare.u * v;
      bytes[red + at] = 128 + ownShare.v * v + otherShare.v * u;
      const brighter = luma.u * u + luma.v * v;
      const upper = 2 * (row * width + column);
      for (const pixel of [upper, upper + 1, upper + width, upper + width + 1])
        bytes[pixel] = (bytes[pixel] ?? 0) + brighter;
    }
  }
}
