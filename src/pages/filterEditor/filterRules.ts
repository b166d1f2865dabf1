import {
  AEC_FILTER,
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_KEY_FILTER,
  GREEN_SCREEN_FILTER,
} from "#common/filters.ts";
import type { Property } from "#platform/media/client/property.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** What a host can do with which filter, and which of its settings he sees. Pure. */

/** Every camera has these from the start; the green screen has an editor of its own. */
const cameraOwn: readonly string[] = [CLUT_FILTER, BEAUTY_FILTER, GREEN_SCREEN_FILTER];
export const isFixed = (type: string, isCamera: boolean) =>
  type === AEC_FILTER || (isCamera && cameraOwn.includes(type));

export const isListed = (type: string) => type !== GREEN_SCREEN_FILTER;

/** Kinds that cannot be added here. */
export const leftOut = (isCamera: boolean, withoutKeys: boolean): readonly string[] => [
  "chroma_key_vizmo_filter",
  GREEN_SCREEN_FILTER,
  ...(isCamera && withoutKeys ? [COLOR_KEY_FILTER, CHROMA_KEY_FILTER] : []),
];

/** Parts of names: settings that the program itself keeps for its cameras. */
const cameraHidden = [
  "uploadFrame",
  "userInfo",
  "isEnableVizmoLog",
  "isRemoveMakeUpMaterial",
  "MakeUpMaterialID",
  "MakeUpMaterialPath",
  "makeupFactor",
  "ThinFaceMaterialID",
  "ThinFaceMaterialPath",
  "lutFactor",
];
const beautyHidden = [
  "isOpenSkinBeauty_",
  "isOpenFaceShape_",
  "isOpenBeautyBody_",
  "isRemoveMakeUpMaterial_",
  "isOpenSkinBeauty.",
  "isOpenFaceShape.",
  "isOpenBeautyBody.",
  "isRemoveMakeUpMaterial.",
  "isOpenBrightEnhance.",
  "isOpenSpecialEffect.",
  ".range",
  "isOpenSpecialEffect",
  "isRemoveMakeUpMaterial",
  "makeUpType",
  "MakeUpMaterialPath",
  "mediaAIPath",
  "Lipstick",
  "Eyebrow",
  "Highlight",
  "Blush",
];

const faceShapes =
  "pouch nasolabialFolds brightEyes whitenTeeth CutCheek CutFace ThinFace LongFace ThinMandible HigherJaw ThinJaw BigEye EyeAngle1 Canthus Canthus1 EyeAngle2 EyeTDAngle ThinNose Nosewing NasalHeight NoseTipHeight MouthWidth MouthSize MouthHigh Philtrum";
const fixedSwitches: Readonly<Record<string, string>> = {
  clut_amount: "is_open_clut",
  mVideoEnhance: "isOpenVideoEnhance",
  uniAlpha: "isOpenSkinBeauty",
  blurAlpha: "isOpenSkinBeauty",
  resolution: "isOpenSkinBeauty",
  ...Object.fromEntries(faceShapes.split(" ").map((name) => [name, "isOpenFaceShape"])),
};
const beautySwitches = ["isOpenSkinBeauty", "isOpenFaceShape", "isOpenBeautyBody"];

/** Which switch a setting needs to be on. `names`: the beauty filter's own names, with the shown ones. */
export function switchesOf(names: unknown): Readonly<Record<string, string>> {
  const shown = Object.entries(typeof names === "object" && names !== null ? names : {});
  return {
    ...fixedSwitches,
    ...Object.fromEntries(
      shown.flatMap(([own, name]) => {
        const found = beautySwitches.find((one) => own.includes(`${one}_`));
        return found ? [[String(name), found]] : [];
      }),
    ),
  };
}

const isOff = (value: unknown) => value === false || value === 0 || value === "" || value === null;

/** The settings that the host sees, in the filter's order. */
export function shownProperties(
  { type, property, setting }: FilterRecord,
  rules: {
    isCamera: boolean;
    showsAll: boolean;
    switches: Readonly<Record<string, string>>;
  },
): readonly Property[] {
  const { isCamera, showsAll, switches } = rules;
  const hidden = [
    ...(isCamera ? cameraHidden : []),
    ...(type === BEAUTY_FILTER ? beautyHidden : []),
  ];
  return property.filter(({ name, enable }) => {
    if (!enable) return false;
    if (showsAll) return true;
    const needs = switches[name];
    return (
      !hidden.some((part) => name.includes(part)) &&
      !(isCamera && needs !== undefined && isOff(setting[needs]))
    );
  });
}

const labels: Readonly<Record<string, string>> = {
  "QstbeautyFilter.isOpenColorEnhance": "色彩增强开关",
  Sharpness: "锐化",
  "Puhui.Strength": "强度参数",
};

export function labelOf({ name, desc }: Property): string {
  return name === "mColorEnhance" ? "色彩增强强度" : (labels[desc] ?? desc);
}

export const shownName = (name: string) => name.replace("PUHUI", "画质增强");

/** Two decimals; a range too narrow for that keeps a step that moves it. */
export function stepOf({ step_value, min_value = 0, max_value = 0 }: Property): number {
  const step = step_value || (max_value - min_value) / 100;
  return Math.round(100 * step) / 100 || step || 1;
}

/** With the defaults of settings that were never touched. */
export function completed(filter: FilterRecord): FilterRecord {
  const missing = filter.property.flatMap(({ name, value }) =>
    value === undefined || filter.setting[name] !== undefined ? [] : [[name, value] as const],
  );
  return { ...filter, setting: { ...filter.setting, ...Object.fromEntries(missing) } };
}
