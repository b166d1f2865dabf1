import wasm from "#platform/media/engine/pixels/blitter.wasm";

/**
 * Pictures in the blitter's memory: I420 in BT.709 limited range with even sizes. One with alpha holds
 * its planes premultiplied. Whoever makes a picture frees it.
 */
export interface Picture {
  readonly width: number;
  readonly height: number;
  /** Of the luma and the alpha plane, and of those at half size. */
  readonly stride: number;
  readonly halfStride: number;
  /** Where the planes lie. */
  readonly y: number;
  readonly u: number;
  readonly v: number;
  /** Alpha at full and at half size; 0 for a picture that is opaque everywhere. */
  readonly alpha: number;
  readonly halfAlpha: number;
  /** Bytes from `y` to the end of the last plane. */
  readonly size: number;
}

interface Blitter {
  reserve(size: number): number;
  release(pointer: number): void;
  halve(src: number, ss: number, dst: number, ds: number, w: number, h: number): void;
  scale(...numbers: number[]): void;
  scaleBy(taps: number, ...numbers: number[]): void;
  turn(...numbers: number[]): void;
  quarter(...numbers: number[]): void;
  blend(...numbers: number[]): void;
  multiply(plane: number, by: number, n: number): void;
  fade(plane: number, level: number, n: number): void;
  mix(a: number, b: number, level: number, dst: number, n: number): void;
  split(...numbers: number[]): void;
  convert(...numbers: number[]): void;
  fromRgba(...numbers: number[]): void;
  deinterlace(...numbers: number[]): void;
  smooth(...numbers: number[]): void;
  sharpen(plane: number, soft: number, n: number, amount: number): void;
  shrink(...numbers: number[]): void;
  key(...numbers: number[]): void;
  recolour(...numbers: number[]): void;
}

// 1 GB. It must never grow, or no view of it would be valid any more; what was never written to takes no
// memory of the machine.
const PAGES = 16_384;
export const memory = new WebAssembly.Memory({ initial: PAGES, maximum: PAGES });

/** The functions of blitter.as.ts. */
export const blitter = new WebAssembly.Instance(new WebAssembly.Module(wasm), {
  env: { memory },
}).exports as unknown as Blitter;

/** The blitter's memory. */
export const bytes = new Uint8Array(memory.buffer);

/** Throws when the memory is full. */
export function newPicture(width: number, height: number, hasAlpha = false): Picture {
  const [w, h] = [width + (width & 1), height + (height & 1)];
  const [stride, halfStride] = [aligned(w), aligned(w / 2)];
  const [full, half] = [stride * h, (halfStride * h) / 2];
  const size = full + 2 * half + (hasAlpha ? full + half : 0);
  const y = reserve(size);
  const u = y + full;
  const v = u + half;
  const alpha = hasAlpha ? v + half : 0;
  const halfAlpha = hasAlpha ? alpha + full : 0;
  return { width: w, height: h, stride, halfStride, y, u, v, alpha, halfAlpha, size };
}

export function freePicture(picture: Picture | undefined): void {
  if (picture) release(picture.y);
}

/** Room for other data; the blitter may read and write up to 64 bytes behind it. */
export function reserve(size: number): number {
  return blitter.reserve(size + 64);
}

export function release(pointer: number): void {
  blitter.release(pointer);
}

/** Black, or nothing at all for a picture with alpha. */
export function clear({ y, u, size, alpha }: Picture): void {
  bytes.fill(alpha ? 0 : 16, y, u);
  bytes.fill(alpha ? 0 : 128, u, y + size);
}

/** How a `VideoFrame` finds the planes in `bytesOf` the same picture. */
export function layoutOf({ y, u, v, stride, halfStride }: Picture): PlaneLayout[] {
  return [
    { offset: 0, stride },
    { offset: u - y, stride: halfStride },
    { offset: v - y, stride: halfStride },
  ];
}

export function bytesOf({ y, size }: Picture): Uint8Array<ArrayBuffer> {
  return bytes.subarray(y, y + size);
}

/** A picture's planes as the blitter's functions want them: pointer, stride, width, height. */
export type Plane = readonly [pointer: number, stride: number, width: number, height: number];

/** Luma first, then both colour planes; then the alpha planes of a picture that has them. */
export function planesOf(picture: Picture): Plane[] {
  const { width, height, stride, halfStride, y, u, v, alpha, halfAlpha } = picture;
  const half = [halfStride, width / 2, height / 2] as const;
  const planes: Plane[] = [
    [y, stride, width, height],
    [u, ...half],
    [v, ...half],
  ];
  if (alpha) planes.push([alpha, stride, width, height], [halfAlpha, ...half]);
  return planes;
}

function aligned(size: number): number {
  return (size + 15) & ~15;
}
