import catEars from "#localservice/looks/props/cat-ears.svg?raw";
import catNose from "#localservice/looks/props/cat-nose.svg?raw";
import crown from "#localservice/looks/props/crown.svg?raw";
import heart from "#localservice/looks/props/heart.svg?raw";
import partyHat from "#localservice/looks/props/party-hat.svg?raw";
import rabbitEars from "#localservice/looks/props/rabbit-ears.svg?raw";
import sunglasses from "#localservice/looks/props/sunglasses.svg?raw";
import whiskers from "#localservice/looks/props/whiskers.svg?raw";

/** A picture that a face holds between two of its points, so that it turns away with it. */
export interface PropPart {
  readonly svg: string;
  readonly by: number;
  readonly to: number;
  /** In parts of the way between them. */
  readonly wide: number;
  readonly right?: number;
  /** In widths of the face. */
  readonly high: number;
  readonly down?: number;
}

interface Prop {
  readonly parts: readonly PropPart[];
  /** How it is used, where a look does not tell. */
  readonly guide?: string;
}

const mirrored = (svg: string) => {
  const [, width] = /viewBox="0 0 (\d+)/.exec(svg) ?? [];
  return svg
    .replace(/(<svg[^>]*>)/, `$1<g transform="matrix(-1 0 0 1 ${width} 0)">`)
    .replace("</svg>", "</g></svg>");
};

/** Both sides of the forehead, below the hair; the temples; from the side of a cheek to the nose. */
const FOREHEAD = { by: 54, to: 284 };
const TEMPLES = { by: 127, to: 356 };
const LEFT_CHEEK = { by: 123, to: 36 };
const RIGHT_CHEEK = { by: 266, to: 352 };

const cat: readonly PropPart[] = [
  { svg: catEars, ...FOREHEAD, wide: 1.34, high: 0.47, down: -0.52 },
  { svg: whiskers, by: 147, to: 203, wide: 1.9, right: -0.45, high: 0.27, down: 0.03 },
  { svg: mirrored(whiskers), by: 423, to: 376, wide: 1.9, right: 0.45, high: 0.27, down: 0.03 },
  { svg: catNose, by: 49, to: 279, wide: 0.6, high: 0.125, down: 0.02 },
];
const ears: readonly PropPart[] = [
  { svg: rabbitEars, ...FOREHEAD, wide: 1.1, high: 0.88, down: -0.72 },
];
const hearts: readonly PropPart[] = [
  { svg: mirrored(heart), ...LEFT_CHEEK, wide: 1.05, high: 0.23 },
  { svg: heart, ...RIGHT_CHEEK, wide: 1.05, high: 0.23 },
];
const glasses: readonly PropPart[] = [
  { svg: sunglasses, ...TEMPLES, wide: 1.02, high: 0.41, down: 0.01 },
];
const crowned: readonly PropPart[] = [
  { svg: crown, ...FOREHEAD, wide: 1.08, high: 0.58, down: -0.5 },
];

/** Props by category and name. */
export const effectProps: Readonly<Record<string, Readonly<Record<string, Prop>>>> = {
  可爱: {
    小猫: { parts: cat },
    兔耳朵: { parts: ears },
    爱心脸颊: { parts: hearts },
  },
  派对: {
    墨镜: { parts: glasses },
    皇冠: { parts: crowned },
    派对帽: {
      parts: [{ svg: partyHat, ...FOREHEAD, wide: 0.72, right: 0.08, high: 0.72, down: -0.66 }],
    },
  },
};

export const interactiveProps: Readonly<Record<string, Prop>> = {
  猫咪变身: { parts: cat },
  加冕: {
    parts: [...crowned, ...hearts],
    guide: "正对镜头，皇冠会戴在头上",
  },
  酷: { parts: glasses },
};

/** For the card: the first of its pictures. */
export const propPicture = ({ parts: [first] }: Prop) => first?.svg ?? "";

export function guidePicture(text: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 150" width="480" height="300"><rect width="240" height="150" rx="12" fill="#35322f"/><path d="M90 62c0 24 12 44 30 44s30-20 30-44c0-40-60-40-60 0z" fill="#f9d6ba"/><path d="M107 66h4M129 66h4M112 88c5 4 11 4 16 0" stroke="#33231e" stroke-width="4" stroke-linecap="round" fill="none"/><text x="120" y="134" text-anchor="middle" font-size="13" font-family="Noto Sans CJK SC, sans-serif" fill="#f5efe9">${text}</text></svg>`;
}
