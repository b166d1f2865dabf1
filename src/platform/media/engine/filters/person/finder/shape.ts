import { SIDE } from "#platform/media/engine/filters/person/finder/flatFace.ts";

/** A point of the face by its number, or a place on the flat one. */
export type Spot = number | readonly [x: number, y: number];

/** A soft shape on the flat face: from 0 to 1 at each place. */
export class Shape {
  data = new Float32Array(SIDE * SIDE);
  readonly #spots: Float32Array;

  constructor(spots: Float32Array) {
    this.#spots = spots;
  }

  at(spot: Spot): readonly [x: number, y: number] {
    if (typeof spot !== "number") return spot;
    return [this.#spots[2 * spot] ?? 0, this.#spots[2 * spot + 1] ?? 0];
  }

  fill(outline: readonly Spot[]): this {
    const corners = outline.map((spot) => this.at(spot));
    for (let y = 0; y < SIDE; y++) {
      const cuts: number[] = [];
      for (const [i, [ax, ay]] of corners.entries()) {
        const [bx, by] = corners[(i + 1) % corners.length] ?? [0, 0];
        if (ay <= y !== by <= y) cuts.push(ax + ((bx - ax) * (y - ay)) / (by - ay));
      }
      cuts.sort((a, b) => a - b);
      for (let i = 0; i + 1 < cuts.length; i += 2)
        for (let x = Math.ceil(cuts[i] ?? 0); x <= (cuts[i + 1] ?? 0); x++)
          this.data[y * SIDE + x] = 1;
    }
    return this;
  }

  /** A line that changes its width on its way. */
  line(path: readonly Spot[], width: number, end = width): this {
    const places = path.map((spot) => this.at(spot));
    for (let i = 0; i + 1 < places.length; i++) {
      const [ax, ay] = places[i] ?? [0, 0];
      const [bx, by] = places[i + 1] ?? [0, 0];
      const steps = Math.ceil(Math.hypot(bx - ax, by - ay) * 2) + 1;
      for (let step = 0; step <= steps; step++) {
        const k = step / steps;
        const radius = (width + ((end - width) * (i + k)) / (places.length - 1)) / 2;
        this.#dot(ax + (bx - ax) * k, ay + (by - ay) * k, radius);
      }
    }
    return this;
  }

  #dot(x: number, y: number, radius: number): void {
    for (let row = Math.floor(y - radius - 1); row <= y + radius + 1; row++)
      for (let column = Math.floor(x - radius - 1); column <= x + radius + 1; column++) {
        const k = Math.max(0, Math.min(1, radius + 0.5 - Math.hypot(column - x, row - y)));
        const at = row * SIDE + column;
        if (k > (this.data[at] ?? 1)) this.data[at] = k;
      }
  }

  /** Fades out from its middle. */
  spot(middle: Spot, along: number, across: number): this {
    const [cx, cy] = this.at(middle);
    for (let y = 0; y < SIDE; y++)
      for (let x = 0; x < SIDE; x++) {
        const near = 1 - ((x - cx) / along) ** 2 - ((y - cy) / across) ** 2;
        const at = y * SIDE + x;
        if (near > 0) this.data[at] = Math.max(this.data[at] ?? 0, near * near);
      }
    return this;
  }

  blur(radius: number): this {
    for (let pass = 0; pass < 4; pass++) {
      const from = this.data;
      const to = new Float32Array(SIDE * SIDE);
      const [line, next] = pass & 1 ? [1, SIDE] : [SIDE, 1];
      for (let i = 0; i < SIDE; i++) {
        let sum = 0;
        for (let j = -radius; j < SIDE; j++) {
          if (j + radius < SIDE) sum += from[i * line + (j + radius) * next] ?? 0;
          if (j - radius - 1 >= 0) sum -= from[i * line + (j - radius - 1) * next] ?? 0;
          if (j >= 0) to[i * line + j * next] = sum / (2 * radius + 1);
        }
      }
      this.data = to;
    }
    return this;
  }

  without(other: Shape): this {
    this.data = this.data.map((k, i) => k * (1 - (other.data[i] ?? 0)));
    return this;
  }

  /** As a picture in one colour; a luma of 128 changes nothing. */
  pixels(luma = 128): Uint8Array<ArrayBuffer> {
    const pixels = new Uint8Array(SIDE * SIDE * 4);
    for (const [i, k] of this.data.entries()) pixels.set([k * 255, luma, 128, 128], 4 * i);
    return pixels;
  }
}
