import { LEG_START, LEG_WAY_PREFIX, LEG_WAYS, MAKEUP_KEYS } from "#common/looks.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Segments } from "#platform/media/engine/filters/person/bodyShape.ts";
import { faceShapeNames } from "#platform/media/engine/filters/person/faceShape.ts";
import type { Reach, SkinLook } from "#platform/media/engine/filters/person/skin.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

type Strengths = Readonly<Record<string, number>>;

/** Items that change light on a face and move nothing. */
const LIGHTS = ["pouch", "brightEyes", "nasolabialFolds", "whitenTeeth"];
const SLIMMING = ["ThinWaist", "ThinBody", "OneStepBeauty"];

/** Legs as they are found, from a height that the host chooses, or area by area. */
export type LegLook = { readonly strength: number; readonly from?: number } | Segments;

/** A package's folder, and how strongly it counts. */
export interface MakeupLook {
  readonly folder: string;
  readonly strength: number;
}

/** Everything that a host has switched on for the person before a camera; strengths from 0 to 1. */
export interface Look {
  readonly skin: SkinLook | undefined;
  readonly clearness: number;
  readonly face: Strengths;
  readonly lights: Strengths;
  readonly body: Strengths;
  readonly legs: LegLook | undefined;
  /** The whole look first, then the parts of a face. */
  readonly makeup: readonly MakeupLook[];
  readonly makeupColours: number;
  readonly prop: string;
}

export function lookIn(settings: Settings): Look {
  const strength = (name: string, otherwise = 0) =>
    clamp(numberOf(settings[name], otherwise), 0, 1);
  const strengths = (names: readonly string[], isOpen: boolean): Strengths =>
    Object.fromEntries(
      names.flatMap((name) => (isOpen && strength(name) > 0 ? [[name, strength(name)]] : [])),
    );
  const isSkinOpen = isOn(settings["isOpenSkinBeauty"]);
  const isFaceOpen = isOn(settings["isOpenFaceShape"]);
  const isBodyOpen = isOn(settings["isOpenBeautyBody"]);
  const [smoothness, whiteness] = [strength("blurAlpha"), strength("uniAlpha")];
  const reach = (name: string) => clamp(Math.round(numberOf(settings[name], 0)), 0, 2) as Reach;
  return {
    skin:
      isSkinOpen && smoothness + whiteness > 0
        ? {
            smoothness,
            smoothReach: reach("blurAlphaType"),
            whiteness,
            whiteReach: reach("uniAlphaType"),
          }
        : undefined,
    clearness: isSkinOpen ? strength("resolution") : 0,
    face: {
      ...strengths(
        faceShapeNames.filter((name) => name !== "SmallHead"),
        isFaceOpen,
      ),
      ...strengths(["SmallHead"], isBodyOpen),
    },
    lights: strengths(LIGHTS, isFaceOpen),
    body: strengths(SLIMMING, isBodyOpen),
    legs: isBodyOpen ? legsIn(settings) : undefined,
    ...makeupIn(settings),
    prop: textSetting(settings["mediaAIPath"]),
  };
}

function makeupIn(settings: Settings): Pick<Look, "makeup" | "makeupColours"> {
  const isOpen = isOn(settings["isEnableMakeUp"]) && !isOn(settings["isRemoveMakeUpMaterial"]);
  const one = (folder: string, factor: string): MakeupLook => ({
    folder: isOpen ? textSetting(settings[folder]) : "",
    strength: clamp(numberOf(settings[factor], 0.7), 0, 1),
  });
  const isByParts = numberOf(settings["makeUpType"], 0) === 1;
  const whole = one("MakeUpMaterialPath", "makeupFactor");
  const parts = Object.values(MAKEUP_KEYS).map((part) => {
    const { folder, strength } = one(`${part}MaterialPath`, `${part}Factor`);
    return { folder: isByParts ? folder : "", strength };
  });
  return {
    makeup: [{ ...whole, folder: isByParts ? "" : whole.folder }, ...parts],
    makeupColours: clamp(numberOf(settings["lutFactor"], 0.7), 0, 1),
  };
}

function legsIn(settings: Settings): LegLook | undefined {
  const way = Object.values(LEG_WAYS)[numberOf(settings["LongLegType"], 0)];
  if (way === LEG_WAYS.SEGMENTS) return segmentsIn(textSetting(settings["SegmentlongLegInfo"]));
  const [own, whole] = [`${LEG_WAY_PREFIX}${way}`, "LongLeg"].map((name) =>
    clamp(numberOf(settings[name], 0), 0, 1),
  ) as [number, number];
  // without the choice of ways there is one strength
  const strength = own || (way === LEG_WAYS.SMART ? whole : 0);
  if (strength === 0) return undefined;
  if (way !== LEG_WAYS.MANUAL) return { strength };
  return { strength, from: clamp(numberOf(settings[LEG_START], 0.5), 0, 1) };
}

/** Nothing for a damaged text, or one that stretches nothing. */
function segmentsIn(text: string): LegLook | undefined {
  let info: Partial<Segments>;
  try {
    info = JSON.parse(text || "{}") as Partial<Segments>;
  } catch {
    return undefined;
  }
  const { position, intensity, startpos } = info;
  if (!Array.isArray(position) || !Array.isArray(intensity)) return undefined;
  const lines = position.map((line) => clamp(numberOf(line, 0), 0, 1)).toSorted((a, b) => a - b);
  const areas = intensity
    .slice(0, lines.length - 1)
    .map((more) => clamp(numberOf(more, 0), -0.5, 1));
  if (areas.every((more) => more === 0)) return undefined;
  const start = clamp(numberOf(startpos, 0), 0, 1);
  return { position: lines, intensity: areas, startpos: start };
}
