import { ChromaColor, GREEN_SCREEN_FILTER, GreenScreenKind } from "#common/filters.ts";
import { isSameString, textOf } from "#common/text.ts";
import { GREEN_SCREEN_SETTING_DEFAULTS } from "#renderer/base/tables/greenScreenDefaults.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** How a camera's green screen is set; the keys of blue and other screens begin with "1_" and "2_". */
export type GreenData = Readonly<Record<string, unknown>>;

export const GREEN_DATA_DEFAULTS: GreenData = GREEN_SCREEN_SETTING_DEFAULTS;

const PREFIXES = ["", "1_", "2_"];
const KEYING = ["similarity", "smoothness", "spill", "corrosionintensity", "deshadow"];
const SIDES = ["Left", "Right", "Top", "Bottom"];
const isOn = (value: unknown) => isSameString(value, true);

/** What the green-screen filter among a camera's filters says; nothing without one. */
export function greenDataOf(filters: readonly FilterRecord[]): GreenData {
  const filter = filters.find(({ type }) => type === GREEN_SCREEN_FILTER);
  if (!filter) return {};
  const value = (name: string) =>
    filter.setting[name] ?? filter.property.find((property) => property.name === name)?.value;
  const zone = SIDES.flatMap((side) => [
    [`effective${side}`, value(`mask_region_${side.toLowerCase()}`)],
    [`uneffective${side}`, value(`unmask_region_${side.toLowerCase()}`)],
  ]);
  const keying = PREFIXES.flatMap((prefix) => [
    ...KEYING.map((name) => [prefix + name, value(prefix + name)]),
    [`${prefix}yellowProtect`, isOn(value(`${prefix}yellow_protect`))],
  ]);
  return {
    enabled: isOn(value("is_open")),
    color: {
      type: `'${textOf(value("color_type"))}'`,
      r: value("color_r"),
      g: value("color_g"),
      b: value("color_b"),
    },
    screen_type: value("screen_type"),
    zone: Object.fromEntries(zone),
    unmaskRegions: value("unmask_regions") || "[]",
    isOpenUnmask: value("is_open_unmask"),
    ...Object.fromEntries(keying),
  };
}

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
