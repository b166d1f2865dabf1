import { GreenScreenKind } from "#common/filters.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { KeyPlan } from "#platform/media/engine/filters/keying.ts";
import { drawnRegions, edgesIn, type Region } from "#platform/media/engine/filters/regions.ts";
import { type Rgb, unpacked } from "#platform/media/engine/filters/yuv.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/** Strengths are set from 0 to this. */
const MOST = 1000;

const thousandths = (value: unknown, otherwise: number) =>
  clamp(numberOf(value, otherwise) / MOST, 0, 1);

/** A camera's green screen; each kind of cloth has strengths of its own. */
export function greenScreenPlan(settings: Settings): KeyPlan | undefined {
  if (!isOn(settings["is_open"])) return undefined;
  const kind = numberOf(settings["screen_type"], GreenScreenKind.GREEN);
  const prefix = kind === GreenScreenKind.GREEN ? "" : `${kind}_`;
  const own = (name: string) => settings[prefix + name];
  const colour: Rgb = [
    numberOf(settings["color_r"], 0),
    numberOf(settings["color_g"], 1),
    numberOf(settings["color_b"], 0),
  ];
  const ineffective = edgesIn(settings, "unmask_region");
  return {
    rule: {
      colour,
      kind: "screen",
      similarity: thousandths(own("similarity"), 400),
      smoothness: thousandths(own("smoothness"), 80),
      spill: thousandths(own("spill"), 100),
      shadow: thousandths(own("deshadow"), 0),
      keepsYellow: isOn(own("yellow_protect")),
    },
    keepsFaces: isOn(own("face_protect")),
    erosion: clamp(Math.round(numberOf(own("corrosionintensity"), 0)), 0, 3),
    within: edgesIn(settings, "mask_region"),
    kept: [...drawnRegions(settings), ...(ineffective ? [ineffective] : [])] as Region[],
  };
}

const named: Partial<Record<string, Rgb>> = {
  green: [0, 1, 0],
  blue: [0, 0, 1],
  red: [1, 0, 0],
  magenta: [1, 0, 1],
};

/** The plain filters that any picture can have. */
export function plainKeyPlan(kind: "screen" | "colour"): (settings: Settings) => KeyPlan {
  const isScreen = kind === "screen";
  return (settings) => ({
    rule: {
      colour:
        named[textSetting(settings["key_color_type"]) || "green"] ??
        unpacked(numberOf(settings["key_color"], 0x00ff00)),
      kind,
      similarity: thousandths(settings["similarity"], isScreen ? 400 : 80),
      smoothness: thousandths(settings["smoothness"], isScreen ? 80 : 50),
      spill: isScreen ? thousandths(settings["spill"], 100) : 0,
      shadow: 0,
      keepsYellow: false,
    },
    keepsFaces: false,
    erosion: 0,
    kept: [],
  });
}
