/*
 * Defines makeup as data and turns it into what packages and cards need. A whole look is four
 * colours: layersOf makes face layers of the last three, lightOf makes a colour change of the
 * first, and lookPicture draws all four on a small face. Makeup for one part of the face has a
 * shape, a strength and named colours, which partPicture shows without a face. Shapes are named by
 * the type from the shapes' own module, so the records here must cover each of them.
 */
import type { ColourChange, Rgb } from "#common/colourLooks.ts";
import { type MakeupShape } from "#localservice/looks/makeupShapes.ts";

/** One shape of makeup in a colour, as a package's "look.json" lists it. */
export interface Layer {
  readonly shape: MakeupShape;
  readonly colour: string;
  /**
   * Between 0 and 1 in the looks here. When it is left out, the package's JSON has no such field.
   */
  readonly strength?: number;
}

/** What each shape is, for the engine. */
export const shapeFacts: Readonly<Record<MakeupShape, object>> = {
  lips: { lips: true },
  brows: {},
  shadow: {},
  lashes: {},
  blush: { sides: true },
  light: { light: true },
};

/** Whole looks by name: room (for their picture), eyes, cheeks and lips. */
export const wholeLooks = {
  雨后青: ["#cfe0da", "#7fa9a6", "#f0a58f", "#c9656a"],
  奶茶: ["#e6d3ba", "#a97a54", "#e5a184", "#b86a55"],
  晚樱: ["#f0cfc6", "#c97f86", "#f28b7c", "#c4455a"],
  山茶: ["#d9c0ae", "#6b4a3c", "#e88574", "#b4303c"],
  桂花: ["#f2dfb4", "#c98d3f", "#f0a070", "#d0654a"],
  月白: ["#dcdfe0", "#8f9ca3", "#efb3a2", "#cf8583"],
  栗子: ["#cdb196", "#5a3f35", "#d98f70", "#8f3f38"],
  薄荷: ["#c8dcc6", "#6f8f78", "#f2ac9a", "#d1706a"],
  胭脂: ["#ecc5b4", "#a65a52", "#ee7f6e", "#a8243a"],
  素颜感: ["#e9dccb", "#b79a84", "#f3bda9", "#d58f85"],
} as const;

/**
 * The order counts, since the functions below take the colours by position. The names in the tuple
 * are only labels.
 */
type Palette = readonly [room: string, eyes: string, cheeks: string, lips: string];

/**
 * Needs "#" and six hex digits: "#cfe0da" gives 207, 224 and 218. A short form such as "#abc"
 * would end in NaN.
 */
const partsOf = (colour: string) =>
  [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));

/** Makeup is darker on skin than in its own picture. */
function worn(colour: string): string {
  // Takes each part times 0.8: "#c9656a" is 201, 101, 106, which become 161, 81, 85, so "#a15155".
  // The padding keeps two digits for results below 16, without which the colour would be too
  // short.
  return `#${partsOf(colour)
    .map((part) =>
      Math.round(part * 0.8)
        .toString(16)
        .padStart(2, "0"),
    )
    .join("")}`;
}

export function layersOf([, eyes, cheeks, lips]: Palette): readonly Layer[] {
  // The list keeps this order in "look.json". Light, brows and lashes are the same in all whole
  // looks; only cheeks and lips are darkened, while the eye colour goes in unchanged. The room is
  // left out because lightOf uses it.
  return [
    { shape: "light", colour: "#a8a8a8", strength: 0.6 },
    { shape: "blush", colour: worn(cheeks), strength: 0.5 },
    { shape: "shadow", colour: eyes, strength: 0.6 },
    { shape: "brows", colour: "#54443c", strength: 0.35 },
    { shape: "lashes", colour: "#120d0c", strength: 0.8 },
    { shape: "lips", colour: worn(lips), strength: 0.85 },
  ];
}

/** The whole picture as in the look's own room: in the light that its walls give. */
export function lightOf([room]: Palette): ColourChange {
  // The room's brightness is divided out, so only its hue tints the picture. For "#cfe0da" the
  // mean is about 216.3, and the tint comes to about 0.985, 1.012 and 1.003. The three factors
  // average 1, and a grey room gives exactly 1 for each. A black room has no mean to divide by.
  const parts = partsOf(room);
  const mean = parts.reduce((sum, part) => sum + part, 0) / parts.length;
  const tint = parts.map((part) => 1 + 0.35 * (part / mean - 1)) as unknown as Rgb;
  return { contrast: 1.04, saturation: 1.08, gamma: 0.88, lift: 0, tint };
}

/** Makeup for one part of the face, by category and name. */
export const partLooks: Readonly<
  Record<
    string,
    { shape: MakeupShape; strength: number; colours: Readonly<Record<string, string>> }
  >
> = {
  口红: {
    shape: "lips",
    strength: 1,
    colours: {
      正红: "#b3202c",
      豆沙: "#a9555a",
      珊瑚: "#d2584a",
      玫瑰: "#b8305a",
      蜜桃: "#d97b6c",
      梅子: "#7e2438",
    },
  },
  眉毛: {
    shape: "brows",
    strength: 0.55,
    colours: { 自然黑: "#2e2724", 深棕: "#4b3527", 浅棕: "#7a5a42", 灰棕: "#5d5450" },
  },
  高光: {
    shape: "light",
    strength: 1,
    colours: { 自然: "#9a9a9a", 珠光: "#b4b4b4", 水光: "#cfcfcf" },
  },
  腮红: {
    shape: "blush",
    strength: 1,
    colours: {
      蜜桃: "#f09a80",
      樱花: "#ee8a9a",
      珊瑚: "#ec7c62",
      玫瑰: "#d86478",
      杏色: "#eab08c",
    },
  },
};

/** A face that wears the look. */
export function lookPicture([room, eyes, cheeks, lips]: Palette): string {
  // Uses the palette as it stands, without the darkening that layersOf gives to cheeks and lips.
  // The parts are painted in order: the hair behind comes first, then neck and face, then the
  // front hair, and the makeup last, so that nothing covers it.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 56" width="112" height="112" stroke-linecap="round" fill="none"><rect width="56" height="56" rx="12" fill="${room}"/><path d="M10 56c-3-20-3-46 18-46s21 26 18 46z" fill="#4a332b"/><path d="M22 42h12v14H22z" fill="#e7b08c"/><path d="M15 28c0-16 26-16 26 0 0 10-5 20-13 20s-13-10-13-20z" fill="#f9d6ba"/><path d="M13 32c-2-14 5-20 15-20s17 6 15 20c-2-6-4-10-8-13-4 3-10 4-14 3-4 3-7 6-8 10z" fill="#4a332b"/><path d="M19 29.500c1.500-2.500 5-2.500 6.500 0M30.500 29.500c1.500-2.500 5-2.500 6.500 0" stroke="${eyes}" stroke-width="3"/><path d="M22.300 31.200h.1M33.700 31.200h.1" stroke="#33231e" stroke-width="3.200"/><ellipse cx="19.500" cy="36" rx="3.600" ry="2.400" fill="${cheeks}" opacity=".7"/><ellipse cx="36.500" cy="36" rx="3.600" ry="2.400" fill="${cheeks}" opacity=".7"/><path d="M24.500 41c1.200-1.200 2.600-1.200 3.500-.4.900-.8 2.300-.8 3.500.4-1.800 2.800-5.200 2.800-7 0z" fill="${lips}"/></svg>`;
}

/** The shape alone, in its colour. */
export function partPicture(shape: MakeupShape, colour: string): string {
  // All six marks are built and one is picked. The record type makes a new shape fail to compile
  // until it has a mark here.
  const marks: Record<MakeupShape, string> = {
    lips: `<path d="M12 29c5-6 10-7 16-3 6-4 11-3 16 3-8 11-24 11-32 0z" fill="${colour}"/>`,
    brows: `<path d="M10 32c8-10 22-12 36-5-13-3-25 0-36 5z" fill="${colour}"/>`,
    light: `<path d="M28 12c1 10 5 15 16 16-11 1-15 6-16 16-1-10-5-15-16-16 11-1 15-6 16-16z" fill="${colour}"/>`,
    blush: `<circle cx="28" cy="28" r="15" fill="${colour}" opacity=".85"/>`,
    shadow: `<path d="M10 32c8-12 28-12 36 0z" fill="${colour}"/>`,
    lashes: `<path d="M10 32c8-12 28-12 36 0" stroke="${colour}" stroke-width="3" fill="none"/>`,
  };
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 56" width="112" height="112"><rect width="56" height="56" rx="12" fill="#f3e3d6"/>${marks[shape]}</svg>`;
}
