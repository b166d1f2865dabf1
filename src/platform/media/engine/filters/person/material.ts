import type { FacePart } from "#platform/media/engine/filters/person/finder/faceParts.ts";
import { painter } from "#platform/media/engine/filters/person/finder/finder.ts";
import type { Painting } from "#platform/media/engine/filters/person/finder/messages.ts";
import { floatsAt, pixels } from "#platform/media/engine/filters/person/pixels.ts";
import { bytes, memory, release, reserve } from "#platform/media/engine/pixels/picture.ts";

/** Paintings are squares of so many pixels. */
const SIDE = 512;

/** A painting in the blitter's memory. */
export interface Material {
  readonly at: number;
  readonly triangles: number;
  readonly count: number;
}

export function toMaterial({ pixels: colours, triangles }: Painting): Material {
  const at = reserve(colours.length);
  bytes.set(colours, at);
  const list = reserve(triangles.byteLength);
  new Uint16Array(memory.buffer, list, triangles.length).set(triangles);
  return { at, triangles: list, count: triangles.length / 3 };
}

export function freeMaterial({ at, triangles }: Material): void {
  release(at);
  release(triangles);
}

/** A painting for every camera: it is made once, and kept. */
const parts = new Map<FacePart, Material>();
const asked = new Set<string>();
/** Where the 468 points lie on the flat face. */
let flatPoints = 0;

/** Nothing until it has been painted: the next pictures ask again. */
export function partOfFace(part: FacePart): Material | undefined {
  const material = parts.get(part);
  if (!material)
    fetchOnce(part, async () => {
      parts.set(part, toMaterial(await painter.ask({ do: "paint", part })));
    });
  return material;
}

function fetchOnce(name: string, work: () => Promise<void>): void {
  if (asked.has(name)) return;
  asked.add(name);
  // one that has failed is asked for again: the finder has told why
  work().then(
    () => asked.delete(name),
    () => setTimeout(() => asked.delete(name), 2000),
  );
}

/** How a painting changes what lies beneath it. */
export const Way = {
  /** The luma is multiplied, so that pores, folds and shine stay; 128 changes nothing. */
  SHADE: 0,
  LUMA: 1,
  U: 2,
  V: 3,
  /** Its alpha goes into a mask, where it is the larger one. */
  MASK: 4,
  /** Only what is darker than the level becomes lighter. */
  LIFT: 5,
  /** Away from the level: what is bright becomes brighter. */
  BRIGHTEN: 6,
} as const;
export type Way = (typeof Way)[keyof typeof Way];

export interface Target {
  readonly at: number;
  readonly stride: number;
  readonly width: number;
  readonly height: number;
  /** 1 for a plane as large as the picture, 0.5 for one of half its size. */
  readonly size: number;
  /** Another plane of that form: how much of a painting each pixel takes. */
  readonly mask?: number | undefined;
}

/** Lays paintings on the face of one camera. */
export class FaceBrush {
  readonly #points = reserve(936 * 4);
  readonly #corners = reserve(64);

  constructor() {
    floatsAt(this.#corners + 32, 8).set([0, 0, SIDE, 0, SIDE, SIDE, 0, SIDE]);
  }

  follow(points: Float32Array): void {
    floatsAt(this.#points, 936).set(points);
  }

  /** `strength` in 1/256. */
  lay(material: Material | undefined, target: Target, way: Way, strength: number, level = 0): void {
    if (!flatPoints)
      fetchOnce("map", async () => {
        const spots = await painter.ask({ do: "map" });
        const at = reserve(spots.byteLength);
        floatsAt(at, spots.length).set(spots);
        flatPoints = at;
      });
    if (material && flatPoints)
      draw(this.#points, flatPoints, material, target, way, strength, level);
  }

  /** As it is, between four corners. `strength` in 1/256. */
  stick(
    material: Material,
    corners: readonly number[],
    target: Target,
    way: Way,
    strength: number,
  ): void {
    floatsAt(this.#corners, 8).set(corners);
    draw(this.#corners, this.#corners + 32, material, target, way, strength, 0);
  }

  free(): void {
    release(this.#points);
    release(this.#corners);
  }
}

function draw(
  points: number,
  places: number,
  { at, triangles, count }: Material,
  target: Target,
  way: Way,
  strength: number,
  level: number,
): void {
  pixels.lay(
    ...([points, places, triangles, count, at, SIDE] as const),
    ...([target.at, target.stride, target.width, target.height, target.size] as const),
    ...([Math.round(strength), way, Math.round(level), target.mask ?? 0] as const),
  );
}
