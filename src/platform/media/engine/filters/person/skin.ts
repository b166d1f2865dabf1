import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { type Face, placeOf } from "#platform/media/engine/filters/person/faceShape.ts";
import { type FaceBrush, partOfFace, Way } from "#platform/media/engine/filters/person/material.ts";
import { pixels, Reserved, room } from "#platform/media/engine/filters/person/pixels.ts";
import { blitter, bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** What an item of the skin reaches, as the host chooses it. */
export const Reach = {
  EVERYTHING: 0,
  /** What has the colour of the person's skin, so that goods keep theirs. */
  SKIN: 1,
  FACE: 2,
} as const;
export type Reach = (typeof Reach)[keyof typeof Reach];

export interface SkinLook {
  readonly smoothness: number;
  readonly smoothReach: Reach;
  readonly whiteness: number;
  readonly whiteReach: Reach;
}

/** Cheeks and forehead. */
const SKIN_POINTS = [50, 280, 101, 330, 151, 205, 425];
/** U, V and luma of a usual skin, until one has been seen. */
const USUAL = [114, 148, 130] as const;
/** What is darker than this part of the skin's luma is hair or shadow. */
const DARK = 0.45;
/** A full strength takes so much of the grain away; the finest always stays. */
const SMOOTHEST = 0.85;
const WHITEST = 0.6;

/** Smooth and fair skin. Edges, eyes, brows and lips stay as they are. */
export class Skin {
  readonly #reserved = new Reserved();
  #layers: ReturnType<typeof layersFor> | undefined;
  #size = "";
  #colour: readonly number[] = USUAL;
  #isKnown = false;

  /** `face` is missing while there is none; then the colour of skin that was seen last counts. */
  apply(picture: Picture, look: SkinLook, face: Face | undefined, brush: FaceBrush): void {
    const layers = this.#layersFor(picture);
    const { half, quarter, small, large, delta } = layers;
    if (face) this.#learn(picture, face);
    blitter.halve(picture.y, picture.stride, half.at, half.stride, half.width, half.height);
    const { at, stride, width, height } = quarter;
    blitter.halve(half.at, half.stride, at, stride, width, height);
    const reach = face ? clamp(Math.round(face.size / 70), 2, 7) : 4;
    const [a, b] = small;
    const grain = 30 + 170 * look.smoothness;
    pixels.guide(at, stride, width, height, reach, grain, a.at, b.at, room);
    for (const [from, into] of [
      [a, large[0]],
      [b, large[1]],
    ] as const) {
      pixels.soften(from.at, from.stride, from.width, from.height, room);
      pixels.soften(from.at, from.stride, from.width, from.height, room);
      pixels.double(from.at, from.stride, from.width, from.height, into.at, into.stride, room);
    }

    const masks = this.#masksFor(picture, look, face && brush, layers);
    const [smooth, white] = [masks[look.smoothReach], masks[look.whiteReach]];
    pixels.plan(
      ...([half.at, smooth, white, half.stride, large[0].at, large[1].at] as const),
      ...([half.width, half.height] as const),
      Math.round(32_767 * SMOOTHEST * look.smoothness),
      Math.round(32_767 * WHITEST * look.whiteness),
      delta.at,
    );
    const { y, stride: ys, u, v } = picture;
    pixels.add(delta.at, delta.stride, half.width, half.height, y, ys, room);
    if (look.whiteness > 0) {
      // fair skin is less yellow, and a little less red
      pixels.tint(u, white, half.size, 128, Math.round(70 * look.whiteness));
      pixels.tint(v, white, half.size, 134, Math.round(50 * look.whiteness));
    }
  }

  free(): void {
    this.#reserved.free();
    this.#layers = undefined;
    this.#size = "";
  }

  #layersFor(picture: Picture) {
    const size = `${picture.width}x${picture.height}`;
    if (this.#layers && size === this.#size) return this.#layers;
    this.free();
    this.#size = size;
    return (this.#layers = layersFor(this.#reserved, picture));
  }

  #learn({ y, u, v, stride, halfStride, width, height }: Picture, face: Face): void {
    const seen = SKIN_POINTS.map((point) => {
      const place = placeOf(face.points, point);
      const column = clamp(place[0] >> 1, 0, width / 2 - 1);
      const row = clamp(place[1] >> 1, 0, height / 2 - 1);
      const at = row * halfStride + column;
      return [u + at, v + at, y + 2 * row * stride + 2 * column].map((pixel) => bytes[pixel] ?? 0);
    });
    const pace = this.#isKnown ? 0.05 : 1;
    this.#colour = this.#colour.map((old, part) => {
      const sorted = seen.map((colour) => colour[part] ?? 0).toSorted((a, b) => a - b);
      return old + ((sorted[seen.length >> 1] ?? 0) - old) * pace;
    });
    this.#isKnown = true;
  }

  /** A mask for each reach that is asked for, at half size; 0 reaches everything. */
  #masksFor(
    { u, v, halfStride }: Picture,
    look: SkinLook,
    brush: FaceBrush | undefined,
    { quarter, u: smallU, v: smallV, rough, skin, face, parts }: ReturnType<typeof layersFor>,
  ): readonly [everything: 0, skin: number, face: number] {
    const reaches = [
      look.smoothness > 0 ? look.smoothReach : 0,
      look.whiteness > 0 ? look.whiteReach : 0,
    ];
    if (Math.max(...reaches) === Reach.EVERYTHING) return [0, 0, 0];
    // at a quarter of the size, then softly larger: compressed cameras have blocks in their colours
    const { width, height, stride } = rough;
    blitter.halve(u, halfStride, smallU.at, stride, width, height);
    blitter.halve(v, halfStride, smallV.at, stride, width, height);
    const [skinU = 0, skinV = 0, light = 0] = this.#colour.map(Math.round);
    // pale skin lies near the white of a wall: what is nearer to grey than to the skin is none
    const colourful = Math.max(8, Math.abs(skinU - 128) + Math.abs(skinV - 128));
    const core = Math.min(10, Math.round(0.38 * colourful));
    const steep = Math.ceil(255 / (Math.min(38, 0.82 * colourful) - core));
    pixels.skin(
      ...([quarter.at, smallU.at, smallV.at, stride, width, height] as const),
      ...([skinU, skinV, core, steep, Math.round(DARK * light), rough.at] as const),
    );
    pixels.widen(rough.at, stride, width, height, skin.at, skin.stride, room);
    const target = { ...parts, size: 0.5 };
    const paint = (part: "features" | "skin") => {
      bytes.fill(0, parts.at, parts.at + parts.size);
      brush?.lay(partOfFace(part), target, Way.MASK, part === "skin" ? 256 : 230);
    };
    if (brush) {
      paint("features");
      pixels.limit(skin.at, 0, parts.at, skin.size);
    }
    if (!reaches.includes(Reach.FACE)) return [0, skin.at, skin.at];
    paint("skin");
    bytes.copyWithin(face.at, skin.at, skin.at + skin.size);
    pixels.limit(face.at, parts.at, 0, face.size);
    return [0, skin.at, face.at];
  }
}

function layersFor(reserved: Reserved, { width, height }: Picture) {
  const half = (bytesEach: 1 | 2 = 1) => reserved.layer(width >> 1, height >> 1, bytesEach);
  const quarter = (bytesEach: 1 | 2 = 1) =>
    reserved.layer((width + 3) >> 2, (height + 3) >> 2, bytesEach);
  return {
    half: half(),
    quarter: quarter(),
    u: quarter(),
    v: quarter(),
    rough: quarter(),
    skin: half(),
    face: half(),
    parts: half(),
    small: [quarter(2), quarter(2)] as const,
    large: [half(2), half(2)] as const,
    delta: half(2),
  };
}
