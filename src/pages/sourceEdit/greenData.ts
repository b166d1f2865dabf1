import { ChromaColor, GreenScreenKind } from "#common/filters.ts";
import { isSameString } from "#common/text.ts";
import { GREEN_SCREEN_SETTING_DEFAULTS } from "#renderer/base/tables/greenScreenDefaults.ts";

/** How a camera's green screen is set; the keys of blue and other screens begin with "1_" and "2_". */
export type GreenData = Readonly<Record<string, unknown>>;

export const GREEN_DATA_DEFAULTS: GreenData = GREEN_SCREEN_SETTING_DEFAULTS;

const KEYING = ["similarity", "smoothness", "spill", "corrosionintensity", "deshadow"];
const isOn = (value: unknown) => isSameString(value, true);

const COLOR_TYPES: Record<string, ChromaColor> = {
  "0,1,0": ChromaColor.green,
  "1,0,0": ChromaColor.red,
  "0,0,1": ChromaColor.blue,
};

/** What the workbench tells of the green screen, in the form of `GreenData`. */
export function greenDataFrom(told: GreenData): GreenData {
  const color = told["color"] as { type?: unknown; r: number; g: number; b: number } | undefined;
  const type = color && (color.type || COLOR_TYPES[`${color.r},${color.g},${color.b}`]);
  const keying = Object.entries(told).flatMap(([key, value]): [string, unknown][] => {
    if (KEYING.some((name) => key.includes(name))) return [[key, Number(value)]];
    return key.includes("yellowProtect") ? [[key, isOn(value)]] : [];
  });
  return {
    ...(color && { color: { ...color, type: type || ChromaColor.custom } }),
    enabled: isOn(told["enabled"]),
    unmaskRegions: told["unmaskRegions"],
    isOpenUnmask: isOn(told["isOpenUnmask"]),
    screen_type: Number(told["screen_type"]) || GreenScreenKind.GREEN,
    ...Object.fromEntries(keying),
  };
}
