import type { Effect, Matte } from "#platform/media/engine/filters/effect.ts";
import { type KeyRule, keyTables } from "#platform/media/engine/filters/keyTable.ts";
import { faceRegion } from "#platform/media/engine/filters/person/faceOutline.ts";
import type { People, PeopleWishes } from "#platform/media/engine/filters/person/tracker.ts";
import type { Region } from "#platform/media/engine/filters/regions.ts";
import {
  blitter,
  bytes,
  type Picture,
  release,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** What a kind of keying filter makes of its settings. */
export interface KeyPlan {
  readonly rule: KeyRule;
  /** Whatever its colours: a face may shine of the cloth. */
  readonly keepsFaces: boolean;
  /** By how many pixels of the half-size matte the edges move inwards. */
  readonly erosion: number;
  /** Nothing is taken away outside `within`, where it is given, nor inside any of `kept`. */
  readonly within?: Region | undefined;
  readonly kept: readonly Region[];
}

/** Takes a colour out of the picture, so that what lies beneath can be seen. */
export class Keying implements Effect {
  readonly #planOf: (settings: Settings) => KeyPlan | undefined;
  #plan: KeyPlan | undefined;
  #rule = "";
  readonly #keep = reserve(128 * 128 * 8);
  readonly #tint = reserve(128 * 128 * 2);
  #room = { at: 0, size: 0 };

  constructor(planOf: (settings: Settings) => KeyPlan | undefined) {
    this.#planOf = planOf;
  }

  get isIdle(): boolean {
    return this.#plan === undefined;
  }

  update(settings: Settings): void {
    this.#plan = this.#planOf(settings);
    const rule = JSON.stringify(this.#plan?.rule);
    if (!this.#plan || rule === this.#rule) return;
    this.#rule = rule;
    const { keep, tint } = keyTables(this.#plan.rule);
    bytes.set(keep, this.#keep);
    bytes.set(new Uint8Array(tint.buffer), this.#tint);
  }

  get wishes(): PeopleWishes {
    return { face: this.#plan?.keepsFaces === true, body: false, lips: false };
  }

  apply(picture: Picture, matte: Matte, { faces }: People): void {
    const plan = this.#plan;
    if (!plan) return;
    const { y, stride, u, v, halfStride, width, height } = picture;
    const [w, h] = [width / 2, height / 2];
    const [half, full] = [halfStride * h, stride * height];
    const row = this.#roomFor(2 * half + full + 2 * stride + 128);
    let mine = row + 2 * stride + 64;
    let other = mine + half;
    const large = other + half;

    blitter.key(y, stride, u, v, halfStride, w, h, this.#keep, this.#tint, mine);
    const own = plan.keepsFaces ? faces : [];
    const kept = own.map(({ points }) => faceRegion(points, width, height)).concat(plan.kept);
    keepRegions(mine, halfStride, w, h, plan.within, kept);
    for (let step = 0; step < plan.erosion; step++) {
      blitter.shrink(mine, other, halfStride, w, h, row);
      [mine, other] = [other, mine];
    }
    blitter.smooth(mine, halfStride, other, halfStride, w, h, row);
    // twice as large, between the half-size pixels' centres
    const step = 32768;
    blitter.scale(
      ...([other, halfStride, w, h, large, stride, width, height] as const),
      ...([-step / 2, step, -step / 2, step, row] as const),
    );
    const planes = matte.planes();
    blitter.multiply(planes.half, other, half);
    blitter.multiply(planes.full, large, full);
  }

  /** For scaling, a row's plan needs 8 bytes a column. */
  #roomFor(size: number): number {
    const all = size + 16 * 1024 * 4;
    if (this.#room.size < all) {
      if (this.#room.size) release(this.#room.at);
      this.#room = { at: reserve(all), size: all };
    }
    return this.#room.at;
  }

  close(): void {
    release(this.#keep);
    release(this.#tint);
    if (this.#room.size) release(this.#room.at);
    this.#room = { at: 0, size: 0 };
  }
}

/** Fills the matte where the picture must remain. */
function keepRegions(
  at: number,
  stride: number,
  w: number,
  h: number,
  within: Region | undefined,
  kept: readonly Region[],
): void {
  if (!within && kept.length === 0) return;
  for (let row = 0; row < h; row++) {
    const start = at + row * stride;
    const y = (row + 0.5) / h;
    const fill = (from: number, to: number) => {
      const [first, end] = [Math.round(from * w), Math.round(to * w)];
      if (end > first) bytes.fill(255, start + Math.max(0, first), start + Math.min(w, end));
    };
    if (within) {
      const span = within(y, w / h);
      fill(0, span ? span[0] : 1);
      if (span) fill(span[1], 1);
    }
    for (const region of kept) {
      const span = region(y, w / h);
      if (span) fill(span[0], span[1]);
    }
  }
}
