import {
  allRead,
  type DrawnSettings,
  type EdgeSettings,
  type SettingValues,
  type Side,
} from "#common/filterSettings.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/**
 * A part of a picture: from where to where it reaches at a height, all from 0 to 1; nothing where it does
 * not lie. `aspect` is the picture's width by its height.
 */
export type Region = (y: number, aspect: number) => readonly [from: number, to: number] | undefined;

/** The editor draws regions on a picture of this width. */
const EDITOR_WIDTH = 213;
const CIRCLE = 1;

/** Four edges from 0 to 1; nothing while they enclose nothing. */
export function edgesIn(
  settings: SettingValues<EdgeSettings>,
  name: "mask_region" | "unmask_region",
): Region | undefined {
  const edge = (side: Side) => numberOf(settings[`${name}_${side}`], 0);
  const [left, right, top, bottom] = [edge("left"), edge("right"), edge("top"), edge("bottom")];
  if (right <= left || bottom <= top) return undefined;
  return (y) => (y >= top && y < bottom ? [left, right] : undefined);
}

/** What the host drew around products and people that have the key's colour. */
export function drawnRegions(settings: SettingValues<DrawnSettings>): Region[] {
  const { is_open_unmask, unmask_regions, ...rest }: SettingValues<DrawnSettings> = settings;
  allRead(rest);
  if (!isOn(is_open_unmask)) return [];
  let list: unknown;
  try {
    list = JSON.parse(textSetting(unmask_regions) || "[]");
  } catch {
    return []; // a damaged list protects nothing
  }
  if (!Array.isArray(list)) return [];
  return list.flatMap((region) => (region instanceof Object ? [drawn(region as Settings)] : []));
}

function drawn(region: Settings): Region {
  const [x = 0, top = 0, width = 0, height = 0, radius = 0] = [
    "pos_x",
    "pos_y",
    "width",
    "height",
    "radius",
  ].map((name) => numberOf(region[name], 0));
  return (y, aspect) => {
    const line = (y * EDITOR_WIDTH) / aspect;
    if (region["shape"] === CIRCLE) {
      const away = radius ** 2 - (line - top) ** 2;
      if (away <= 0) return undefined;
      return [(x - Math.sqrt(away)) / EDITOR_WIDTH, (x + Math.sqrt(away)) / EDITOR_WIDTH];
    }
    if (line < top || line >= top + height) return undefined;
    return [x / EDITOR_WIDTH, (x + width) / EDITOR_WIDTH];
  };
}
