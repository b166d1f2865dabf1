import wasm from "#platform/media/engine/filters/person/person.wasm";
import { memory, release, reserve } from "#platform/media/engine/pixels/picture.ts";

interface PersonPixels {
  cut(...numbers: number[]): void;
  guide(...numbers: number[]): void;
  soften(plane: number, stride: number, w: number, h: number, room: number): void;
  double(...numbers: number[]): void;
  skin(...numbers: number[]): void;
  widen(...numbers: number[]): void;
  limit(plane: number, by: number, not: number, n: number): void;
  plan(...numbers: number[]): void;
  add(...numbers: number[]): void;
  tint(plane: number, mask: number, n: number, level: number, amount: number): void;
  sharpen(...numbers: number[]): void;
  rest(...numbers: number[]): void;
  pull(...numbers: number[]): void;
  warp(...numbers: number[]): void;
  stretch(...numbers: number[]): void;
  lay(...numbers: number[]): void;
  apart(...numbers: number[]): number;
}

/** The functions of person.as.ts, over the blitter's memory. */
export const pixels = new WebAssembly.Instance(new WebAssembly.Module(wasm), { env: { memory } })
  .exports as unknown as PersonPixels;

/** For rows and small things that a function needs for a moment. */
export const room = reserve(1 << 18);

/** One plane of bytes, or of 16-bit numbers; the stride counts numbers. */
export interface Layer {
  readonly at: number;
  readonly stride: number;
  readonly width: number;
  readonly height: number;
  readonly size: number;
}

/** What one owner has reserved in the blitter's memory, to be given back all at once. */
export class Reserved {
  readonly #pointers: number[] = [];

  layer(width: number, height: number, bytes: 1 | 2 = 1): Layer {
    const stride = (width + 15) & ~15;
    const size = stride * height;
    return { at: this.room((size + stride) * bytes), stride, width, height, size };
  }

  room(size: number): number {
    const pointer = reserve(size + 64);
    this.#pointers.push(pointer);
    return pointer;
  }

  free(): void {
    for (const pointer of this.#pointers.splice(0)) release(pointer);
  }
}

export function floatsAt(pointer: number, length: number): Float32Array<ArrayBuffer> {
  return new Float32Array<ArrayBuffer>(memory.buffer, pointer, length);
}
