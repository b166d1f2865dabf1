import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { type Face, placeOf } from "#platform/media/engine/filters/person/faceShape.ts";
import { type FaceBrush, partOfFace, Way } from "#platform/media/engine/filters/person/material.ts";
import {
  type Layer,
  pixels,
  Reserved,
  room,
} from "#platform/media/engine/filters/person/pixels.ts";
import {
  type Colour,
  medianColour,
  SKIN_POINTS,
} from "#platform/media/engine/filters/person/skinColour.ts";
import { blitter, bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** What an item of the skin reaches, as the host chooses it. */
export const Reach = {
  /** All that is as warm as skin, goods too. */
  WARM: 0,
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

export interface SeenFace {
  /** The same as long as it is followed. */
  readonly id: number;
  readonly face: Face;
}

/** U, V and luma of a usual skin, until one has been seen. */
const USUAL: Colour = [114, 148, 130];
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
  /** Of each person who is seen, or was seen last. */
  #colours: ReadonlyMap<number, Colour> = new Map([[-1, USUAL]]);

  /** While there are no faces the colour of skin that was seen last counts. */
  apply(picture: Picture, look: SkinLook, faces: readonly SeenFace[], brush: FaceBrush): void {
    const layers = this.#layersFor(picture);
    const { half, quarter, small, large, delta } = layers;
    if (faces.length > 0)
      this.#colours = new Map(
        faces.map(({ id, face }) => [id, skinColourOf(picture, face, this.#colours.get(id))]),
      );
    const size = Math.max(0, ...faces.map(({ face }) => face.size));
    blitter.halve(picture.y, picture.stride, half.at, half.stride, half.width, half.height);
    const { at, stride, width, height } = quarter;
    blitter.halve(half.at, half.stride, at, stride, width, height);
    const reach = size > 0 ? clamp(Math.round(size / 70), 2, 7) : 4;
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

    const [smooth, white] = this.#masksFor(picture, look, faces, brush, layers);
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

  /** Where skin becomes smooth, and where it becomes fair, at half size. */
  #masksFor(
    { u, v, halfStride }: Picture,
    { smoothness, smoothReach, whiteness, whiteReach }: SkinLook,
    faces: readonly SeenFace[],
    brush: FaceBrush,
    { quarter, u: smallU, v: smallV, rough, masks, parts }: ReturnType<typeof layersFor>,
  ): readonly [smooth: number, white: number] {
    // at a quarter of the size, then softly larger: compressed cameras have blocks in their colours
    const { width, height, stride } = rough;
    blitter.halve(u, halfStride, smallU.at, stride, width, height);
    blitter.halve(v, halfStride, smallV.at, stride, width, height);
    const paint = (part: "features" | "skin") => {
      bytes.fill(0, parts.at, parts.at + parts.size);
      for (const { face } of faces) {
        brush.follow(face.points);
        brush.lay(partOfFace(part), { ...parts, size: 0.5 }, Way.MASK, part === "skin" ? 256 : 230);
      }
    };
    const draw = (reach: Reach, { at, stride: into, size }: Layer) => {
      bytes.fill(0, rough.at, rough.at + rough.size);
      for (const colour of this.#colours.values())
        pixels.skin(
          ...([quarter.at, smallU.at, smallV.at, stride, width, height] as const),
          ...toleranceFor(reach, colour),
          rough.at,
        );
      pixels.widen(rough.at, stride, width, height, at, into, room);
      if (faces.length === 0) return at;
      paint("features");
      pixels.limit(at, 0, parts.at, size);
      if (reach === Reach.FACE) {
        paint("skin");
        pixels.limit(at, parts.at, 0, size);
      }
      return at;
    };
    const [first, second] = masks;
    if (smoothness === 0) return [first.at, draw(whiteReach, first)];
    const smooth = draw(smoothReach, first);
    const isSame = whiteness === 0 || whiteReach === smoothReach;
    return [smooth, isSame ? smooth : draw(whiteReach, second)];
  }
}

/** Which colours count as skin: the middle of them, how far others may lie from it, and what is too dark. */
function toleranceFor(reach: Reach, [u, v, light]: Colour) {
  // warm things have more colour than skin has
  const more = reach === Reach.WARM ? 1.5 : 1;
  const [middleU, middleV] = [u, v].map((part) => Math.round(128 + (part - 128) * more)) as [
    number,
    number,
  ];
  // pale skin lies near the white of a wall: what is nearer to grey than to the skin is none
  const colourful = Math.max(8, Math.abs(middleU - 128) + Math.abs(middleV - 128));
  const [core, end] =
    reach === Reach.WARM
      ? [0.5 * colourful, 0.85 * colourful]
      : [Math.min(10, 0.38 * colourful), Math.min(38, 0.82 * colourful)];
  const steep = Math.ceil(255 / (end - Math.round(core)));
  return [middleU, middleV, Math.round(core), steep, Math.round(DARK * light)] as const;
}

const skinColourOf = (picture: Picture, { points }: Face, before: Colour | undefined) =>
  medianColour(
    picture,
    SKIN_POINTS.map((point) => placeOf(points, point)),
    before,
  );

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
    masks: [half(), half()] as const,
    parts: half(),
    small: [quarter(2), quarter(2)] as const,
    large: [half(2), half(2)] as const,
    delta: half(2),
  };
}
