import { mapKeys, pickBy } from "lodash-es";

import {
  type CHROMA_KEY_FILTER,
  type GREEN_SCREEN_FILTER,
  GreenScreenKind,
} from "#common/filters.ts";
import {
  allRead,
  type ClothSettings,
  type ClothsSettings,
  type HostValues,
  type ScreenSettings,
  type SettingValues,
} from "#common/filterSettings.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { KeyPlan } from "#platform/media/engine/filters/keying.ts";
import { drawnRegions, edgesIn } from "#platform/media/engine/filters/regions.ts";
import { type Rgb, unpacked } from "#platform/media/engine/filters/yuv.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/** Strengths are set from 0 to this. */
const MOST = 1000;

const thousandths = (value: unknown, otherwise: number) =>
  clamp(numberOf(value, otherwise) / MOST, 0, 1);

/** A camera's green screen; each kind of cloth has strengths of its own. */
export function greenScreenPlan(
  settings: HostValues<typeof GREEN_SCREEN_FILTER>,
): KeyPlan | undefined {
  const {
    is_open,
    screen_type,
    color_r,
    color_g,
    color_b,
    ...rest
  }: SettingValues<ScreenSettings> = settings;
  allRead(rest);
  if (!isOn(is_open)) return undefined;
  const kind = numberOf(screen_type, GreenScreenKind.GREEN);
  const cloth = clothIn(settings, kind === GreenScreenKind.GREEN ? "" : `${kind}_`);
  const { similarity, smoothness, spill, deshadow, ...edge } = cloth;
  const { yellow_protect, face_protect, corrosionintensity, ...others } = edge;
  allRead(others);
  const ineffective = edgesIn(settings, "unmask_region");
  return {
    rule: {
      colour: [numberOf(color_r, 0), numberOf(color_g, 1), numberOf(color_b, 0)],
      kind: "screen",
      similarity: thousandths(similarity, 400),
      smoothness: thousandths(smoothness, 80),
      spill: thousandths(spill, 100),
      shadow: thousandths(deshadow, 0),
      keepsYellow: isOn(yellow_protect),
    },
    keepsFaces: isOn(face_protect),
    erosion: clamp(Math.round(numberOf(corrosionintensity, 0)), 0, 3),
    within: edgesIn(settings, "mask_region"),
    kept: [...drawnRegions(settings), ...(ineffective ? [ineffective] : [])],
  };
}

/** What is set for the cloth that hangs there; its names begin with that prefix. */
function clothIn(settings: SettingValues<ClothsSettings>, prefix: string) {
  const own = pickBy(settings, (_, name) => (/^\d+_/.exec(name)?.[0] ?? "") === prefix);
  return mapKeys(own, (_, name) => name.slice(prefix.length)) as SettingValues<ClothSettings>;
}

const named: Partial<Record<string, Rgb>> = {
  green: [0, 1, 0],
  blue: [0, 0, 1],
  red: [1, 0, 0],
  magenta: [1, 0, 1],
};

/** The plain filters that any picture can have. */
export function plainKeyPlan(
  kind: "screen" | "colour",
): (settings: HostValues<typeof CHROMA_KEY_FILTER>) => KeyPlan {
  const isScreen = kind === "screen";
  return ({ key_color_type, key_color, similarity, smoothness, spill, ...rest }) => {
    allRead(rest);
    return {
      rule: {
        colour:
          named[textSetting(key_color_type) || "green"] ?? unpacked(numberOf(key_color, 0x00ff00)),
        kind,
        similarity: thousandths(similarity, isScreen ? 400 : 80),
        smoothness: thousandths(smoothness, isScreen ? 80 : 50),
        spill: isScreen ? thousandths(spill, 100) : 0,
        shadow: 0,
        keepsYellow: false,
      },
      keepsFaces: false,
      erosion: 0,
      kept: [],
    };
  };
}
