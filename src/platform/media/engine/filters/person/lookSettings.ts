import { mapValues, pick, pickBy } from "lodash-es";

import type { BEAUTY_FILTER } from "#common/filters.ts";
import {
  allRead,
  type BodySettings,
  type FaceLight,
  type HostValues,
  type LegSettings,
  type LookSettings,
  type MakeupPartSettings,
  type PropSettings,
  type SettingValues,
  type SkinSettings,
} from "#common/filterSettings.ts";
import { LEG_START, LEG_WAY_PREFIX, LEG_WAYS, MAKEUP_KEYS } from "#common/looks.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Segments } from "#platform/media/engine/filters/person/bodyShape.ts";
import { faceShapeNames } from "#platform/media/engine/filters/person/faceShape.ts";
import type { Reach, SkinLook } from "#platform/media/engine/filters/person/skin.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

type Strengths = Readonly<Record<string, number>>;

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
  /** Its light is kept from going up and down. */
  readonly isSteady: boolean;
  readonly face: Strengths;
  readonly lights: Strengths;
  readonly body: Strengths;
  readonly legs: LegLook | undefined;
  /** The whole look first, then the parts of a face. */
  readonly makeup: readonly MakeupLook[];
  readonly makeupColours: number;
  readonly prop: string;
}

export function lookIn(settings: HostValues<typeof BEAUTY_FILTER>): Look {
  const { mediaAIPath, ...rest }: SettingValues<PropSettings> = settings;
  allRead(rest);
  const { face, ...body } = bodyIn(settings);
  return {
    ...skinIn(settings),
    face: { ...counting(pick(settings, faceShapeNames), isOn(settings.isOpenFaceShape)), ...face },
    lights: counting(lightsIn(settings), isOn(settings.isOpenFaceShape)),
    ...body,
    ...makeupIn(settings),
    prop: textSetting(mediaAIPath),
  };
}

const strengthOf = (value: unknown, otherwise = 0) => clamp(numberOf(value, otherwise), 0, 1);
const reachOf = (type: unknown) => clamp(Math.round(numberOf(type, 0)), 0, 2) as Reach;

/** What is set at all, while its switch is on. */
function counting(values: Readonly<Record<string, unknown>>, isOpen: boolean): Strengths {
  return isOpen
    ? pickBy(
        mapValues(values, (value) => strengthOf(value)),
        Boolean,
      )
    : {};
}

function skinIn(
  settings: SettingValues<SkinSettings>,
): Pick<Look, "skin" | "clearness" | "isSteady"> {
  const { isOpenSkinBeauty, isOpenBrightEnhance, resolution, ...skin } = settings;
  const { blurAlpha, blurAlphaType, uniAlpha, uniAlphaType, ...rest } = skin;
  allRead(rest);
  const isOpen = isOn(isOpenSkinBeauty);
  const [smoothness, whiteness] = [strengthOf(blurAlpha), strengthOf(uniAlpha)];
  const [smoothReach, whiteReach] = [reachOf(blurAlphaType), reachOf(uniAlphaType)];
  return {
    skin:
      isOpen && smoothness + whiteness > 0
        ? { smoothness, smoothReach, whiteness, whiteReach }
        : undefined,
    clearness: isOpen ? strengthOf(resolution) : 0,
    isSteady: isOn(isOpenBrightEnhance),
  };
}

function lightsIn(settings: SettingValues<Record<FaceLight, number>>) {
  const { pouch, brightEyes, nasolabialFolds, whitenTeeth, ...rest } = settings;
  allRead(rest);
  return { pouch, brightEyes, nasolabialFolds, whitenTeeth };
}

/** The head is a part of the body that a face's shape moves. */
function bodyIn(settings: SettingValues<BodySettings>): Pick<Look, "face" | "body" | "legs"> {
  const { isOpenBeautyBody, SmallHead, ThinWaist, ThinBody, OneStepBeauty, ...legs } = settings;
  const isOpen = isOn(isOpenBeautyBody);
  return {
    face: counting({ SmallHead }, isOpen),
    body: counting({ ThinWaist, ThinBody, OneStepBeauty }, isOpen),
    legs: isOpen ? legsIn(legs) : undefined,
  };
}

function makeupIn(
  settings: SettingValues<LookSettings & MakeupPartSettings>,
): Pick<Look, "makeup" | "makeupColours"> {
  const { isEnableMakeUp, isRemoveMakeUpMaterial, makeUpType, ...look } = settings;
  const { MakeUpMaterialPath, makeupFactor, lutFactor, ...rest }: SettingValues<WholeLook> = look;
  allRead(rest);
  const isOpen = isOn(isEnableMakeUp) && !isOn(isRemoveMakeUpMaterial);
  const isByParts = numberOf(makeUpType, 0) === 1;
  const one = (folder: unknown, factor: unknown, isChosen: boolean): MakeupLook => ({
    folder: isOpen && isChosen ? textSetting(folder) : "",
    strength: strengthOf(factor, 0.7),
  });
  const parts = Object.values(MAKEUP_KEYS).map((part) =>
    one(settings[`${part}MaterialPath`], settings[`${part}Factor`], isByParts),
  );
  return {
    makeup: [one(MakeUpMaterialPath, makeupFactor, !isByParts), ...parts],
    makeupColours: strengthOf(lutFactor, 0.7),
  };
}
type WholeLook = Omit<LookSettings, "isEnableMakeUp" | "isRemoveMakeUpMaterial" | "makeUpType">;

function legsIn(settings: SettingValues<LegSettings>): LegLook | undefined {
  const { LongLeg, LongLegType, SegmentlongLegInfo, [LEG_START]: start, ...ways } = settings;
  const way = Object.values(LEG_WAYS)[numberOf(LongLegType, 0)];
  if (way === LEG_WAYS.SEGMENTS) return segmentsIn(textSetting(SegmentlongLegInfo));
  const own = way && strengthOf(ways[`${LEG_WAY_PREFIX}${way}`]);
  // without the choice of ways there is one strength
  const strength = own || (way === LEG_WAYS.SMART ? strengthOf(LongLeg) : 0);
  if (strength === 0) return undefined;
  if (way !== LEG_WAYS.MANUAL) return { strength };
  return { strength, from: strengthOf(start, 0.5) };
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
