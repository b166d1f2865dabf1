import { settings } from "#common/settings.ts";

interface AmbientSound {
  readonly name: string;
  /** Seconds. */
  readonly length: number;
  /** Of a sample, by the time t; without blanks. */
  readonly formula: string;
}

const tone = (frequency: string | number) => `sin(2*PI*${frequency}*t)`;
/** Fades by so many times e a second. */
const fading = (sound: string, speed: number) => `(${sound})*exp(-${speed}*t)`;
const noise = "(random(0)*2-1)";

/** Short sounds for a live, drawn by formulas: nobody has rights in them. */
const sounds: Readonly<Record<string, Readonly<Record<string, AmbientSound>>>> = {
  气氛: {
    applause: {
      name: "掌声",
      length: 4,
      formula: `${noise}*0.5*(0.4+0.6*gt(sin(2*PI*11*t)+sin(2*PI*7.3*t),0))*min(1,4-t)`,
    },
    gong: {
      name: "开场锣",
      length: 4,
      formula: fading(`${tone(110)}+0.6*${tone(163)}+0.4*${tone(251)}+0.3*${tone(389)}`, 1.2),
    },
    drums: {
      name: "鼓点",
      length: 3,
      formula: `${tone("(70+60*exp(-30*mod(t,0.25)))")}*exp(-14*mod(t,0.25))`,
    },
    fanfare: {
      name: "号角",
      length: 2,
      formula: `0.3*(${["392", "784", "1176"].map((part) => tone(`(${part}*(1+0.335*gt(t,0.4)))`)).join("+")})*min(1,2-t)`,
    },
  },
  提示: {
    ding: { name: "叮咚", length: 2, formula: fading(tone("(880-220*gt(t,0.5))"), 1.5) },
    ticks: {
      name: "倒计时",
      length: 5,
      formula: `${tone(1200)}*exp(-60*mod(t,1))`,
    },
    wrong: { name: "答错了", length: 1, formula: `0.5*(2*mod(110*t,1)-1)*min(1,4*(1-t))` },
    right: {
      name: "答对了",
      length: 1,
      formula: fading(tone("(659+330*gt(t,0.15)+330*gt(t,0.3))"), 2),
    },
  },
};

/** `materialGroupId` of the board. */
export const SOUND_LIBRARY = "320003";

export const soundCategories = Object.keys(sounds).map((name) => ({
  categoryId: name,
  name,
  materialGroupId: SOUND_LIBRARY,
  materialType: "3",
}));

export function soundsOf(category: string) {
  return Object.entries(sounds[category] ?? {}).map(([id, { name, length }]) => ({
    tid: id,
    name,
    resourceUrl: `${settings.contentAddress}/made/sounds/${id}.mp3`,
    extend: { basicInfo: { audioDuration: length } },
  }));
}

/** How ffmpeg makes each file. */
export const soundRecipes = Object.fromEntries(
  Object.values(sounds)
    .flatMap((category) => Object.entries(category))
    .map(([id, { formula, length }]) => [
      `${id}.mp3`,
      `-f lavfi -i aevalsrc=exprs=${formula.replaceAll(",", "\\,")}:duration=${length}:sample_rate=48000 -af alimiter=limit=0.5:level=0 -b:a 128k`,
    ]),
);
