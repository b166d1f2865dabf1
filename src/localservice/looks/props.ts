/** A picture that is held by a face: as an SVG, and where it lies in widths of the face. */
export interface PropPart {
  readonly svg: string;
  /** Point of the face: 10 top of the forehead, 168 between the eyes, 1 nose, 152 chin. */
  readonly by: number;
  readonly wide: number;
  readonly right?: number;
  readonly down?: number;
}

const picture = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${2 * width}" height="${2 * height}" stroke-linecap="round" stroke-linejoin="round">${content}</svg>`;

const catEars = picture(
  240,
  100,
  '<path d="M18 96C14 50 22 18 36 6c24 14 46 42 54 74zM222 96c4-46-4-78-18-90-24 14-46 42-54 74z" fill="#8f6b57"/><path d="M32 80c-2-28 2-46 9-56 14 12 26 28 32 48zM208 80c2-28-2-46-9-56-14 12-26 28-32 48z" fill="#f0a9a4"/>',
);
const whiskers = picture(
  240,
  90,
  '<path d="M104 30c10-8 22-8 32 0-4 12-10 18-16 18s-12-6-16-18z" fill="#d9737a"/><path d="M74 40L12 26M74 52L8 54M78 64L16 82M166 40l62-14M166 52l66 2M162 64l62 18" stroke="#fff" stroke-width="5" fill="none"/>',
);
const rabbitEars = picture(
  200,
  190,
  '<path d="M40 184C10 120 14 30 44 8c30 18 46 100 36 170zM160 184c30-64 26-154-4-176-30 18-46 100-36 170z" fill="#fbf4ee"/><path d="M48 160c-18-50-16-104-2-126 14 22 22 80 18 124zM152 160c18-50 16-104 2-126-14 22-22 80-18 124z" fill="#f5b8b4"/>',
);
const glasses = picture(
  240,
  90,
  '<path d="M12 30h216" stroke="#a87b5c" stroke-width="8"/><path d="M18 28h86v26c0 18-14 30-42 30S18 72 18 54zM136 28h86v26c0 18-16 30-44 30s-42-12-42-30z" fill="#1c1a1acc" stroke="#a87b5c" stroke-width="7"/><path d="M34 40l22 0M152 40h22" stroke="#ffffff88" stroke-width="6"/>',
);
const crown = picture(
  200,
  120,
  '<path d="M20 108L8 30l48 34L100 8l44 56 48-34-12 78z" fill="#f2c14e" stroke="#c98d2e" stroke-width="6"/><circle cx="100" cy="82" r="10" fill="#d0454a"/><circle cx="58" cy="86" r="7" fill="#4d9fb0"/><circle cx="142" cy="86" r="7" fill="#4d9fb0"/>',
);
const partyHat = picture(
  160,
  190,
  '<path d="M80 16L20 176c40 16 80 16 120 0z" fill="#e2585c"/><path d="M64 60l38 12M50 98l66 20M36 136l92 28" stroke="#ffe9b8" stroke-width="10"/><circle cx="80" cy="18" r="15" fill="#ffe9b8"/>',
);
const hearts = picture(
  260,
  70,
  '<path d="M40 60C8 38 14 12 28 12c8 0 12 8 12 12 0-4 4-12 12-12 14 0 20 26-12 48zM220 60c-32-22-26-48-12-48 8 0 12 8 12 12 0-4 4-12 12-12 14 0 20 26-12 48z" fill="#f0566e"/>',
);

interface Prop {
  readonly parts: readonly PropPart[];
  /** How it is used, where a look does not tell. */
  readonly guide?: string;
}

const cat: readonly PropPart[] = [
  { svg: catEars, by: 10, wide: 1.35, down: -0.28 },
  { svg: whiskers, by: 1, wide: 1.1, down: 0.02 },
];

/** Props by category and name. */
export const effectProps: Readonly<Record<string, Readonly<Record<string, Prop>>>> = {
  可爱: {
    小猫: { parts: cat },
    兔耳朵: { parts: [{ svg: rabbitEars, by: 10, wide: 0.95, down: -0.42 }] },
    爱心脸颊: { parts: [{ svg: hearts, by: 1, wide: 1.05, down: 0.04 }] },
  },
  派对: {
    墨镜: { parts: [{ svg: glasses, by: 168, wide: 1.02, down: 0.08 }] },
    皇冠: { parts: [{ svg: crown, by: 10, wide: 0.8, down: -0.2 }] },
    派对帽: { parts: [{ svg: partyHat, by: 10, wide: 0.6, down: -0.32 }] },
  },
};

export const interactiveProps: Readonly<Record<string, Prop>> = {
  猫咪变身: { parts: cat },
  加冕: {
    parts: [
      { svg: crown, by: 10, wide: 0.8, down: -0.2 },
      { svg: hearts, by: 1, wide: 1.05, down: 0.04 },
    ],
    guide: "正对镜头，皇冠会戴在头上",
  },
  酷: { parts: [{ svg: glasses, by: 168, wide: 1.02, down: 0.08 }] },
};

/** For the card: the first of its pictures. */
export const propPicture = ({ parts: [first] }: Prop) => first?.svg ?? "";

export function guidePicture(text: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 150" width="480" height="300"><rect width="240" height="150" rx="12" fill="#35322f"/><path d="M90 62c0 24 12 44 30 44s30-20 30-44c0-40-60-40-60 0z" fill="#f9d6ba"/><path d="M107 66h4M129 66h4M112 88c5 4 11 4 16 0" stroke="#33231e" stroke-width="4" stroke-linecap="round" fill="none"/><text x="120" y="134" text-anchor="middle" font-size="13" font-family="Noto Sans CJK SC, sans-serif" fill="#f5efe9">${text}</text></svg>`;
}
