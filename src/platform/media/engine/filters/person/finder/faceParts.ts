import { FACE_OVAL } from "#platform/media/engine/filters/person/faceOutline.ts";
import { type FlatFace, painted } from "#platform/media/engine/filters/person/finder/flatFace.ts";
import type { Painting } from "#platform/media/engine/filters/person/finder/messages.ts";
import { Shape, type Spot } from "#platform/media/engine/filters/person/finder/shape.ts";

// outlines by the numbers of their points; of what there is twice the left side of the picture first

const LIPS = [
  61, 146, 91, 181, 84, 17, 314, 405, 321, 375, 291, 409, 270, 269, 267, 0, 37, 39, 40, 185,
];
const EYES = [
  [33, 7, 163, 144, 145, 153, 154, 155, 133, 173, 157, 158, 159, 160, 161, 246],
  [263, 249, 390, 373, 374, 380, 381, 382, 362, 398, 384, 385, 386, 387, 388, 466],
] as const;
const BROWS = [
  [70, 63, 105, 66, 107, 55, 65, 52, 53, 46],
  [300, 293, 334, 296, 336, 285, 295, 282, 283, 276],
] as const;
const UNDER_EYES = [
  [243, 112, 26, 22, 23, 24, 110, 25, 111, 117, 118, 119, 120, 121, 128],
  [463, 341, 256, 252, 253, 254, 339, 255, 340, 346, 347, 348, 349, 350, 357],
] as const;
const FOLDS = [
  [129, 203, 206, 216, 212],
  [358, 423, 426, 436, 432],
] as const;
/** A part of the flat face in which the whole mouth lies. */
const MOUTH = [
  [180, 320],
  [332, 320],
  [332, 390],
  [180, 390],
] as const;
const NOSE = [168, 6, 197, 195, 5];
/** A little lighter than it is. */
const LIGHT = 146;

/** What the beauty items need to know about a face. */
const parts = {
  /** What smoothing leaves alone. */
  features: (face: FlatFace) =>
    painted(
      face,
      filled(face, LIPS, ...EYES, ...BROWS)
        .blur(5)
        .pixels(),
    ),
  skin: (face: FlatFace) => painted(face, filled(face, FACE_OVAL).blur(14).pixels()),
  eyeballs: (face: FlatFace) =>
    painted(
      face,
      filled(face, ...EYES)
        .blur(1)
        .pixels(),
    ),
  mouth: (face: FlatFace) => painted(face, filled(face, MOUTH).pixels(), { isMouth: true }),
  leftBag: (face: FlatFace) => bag(face, 0),
  rightBag: (face: FlatFace) => bag(face, 1),
  leftFold: (face: FlatFace) => fold(face, 0),
  rightFold: (face: FlatFace) => fold(face, 1),
  bridge: (face: FlatFace) =>
    painted(face, new Shape(face.spots).line(NOSE, 13, 11).blur(4).pixels(LIGHT)),
  root: (face: FlatFace) => painted(face, new Shape(face.spots).spot(168, 20, 26).pixels(LIGHT)),
};

export type FacePart = keyof typeof parts;

export function paintPart(face: FlatFace, part: string): Painting {
  return parts[part as FacePart](face);
}

function filled({ spots }: FlatFace, ...outlines: readonly (readonly Spot[])[]): Shape {
  const shape = new Shape(spots);
  for (const outline of outlines) shape.fill(outline);
  return shape;
}

function bag(face: FlatFace, side: 0 | 1): Painting {
  const shape = filled(face, UNDER_EYES[side]).blur(5).without(filled(face, EYES[side]).blur(3));
  return painted(face, shape.pixels(), { side: side ? 1 : -1 });
}

function fold(face: FlatFace, side: 0 | 1): Painting {
  const shape = new Shape(face.spots).line(FOLDS[side], 26, 16).blur(5);
  return painted(face, shape.without(filled(face, LIPS).blur(4)).pixels(), { side: side ? 1 : -1 });
}
