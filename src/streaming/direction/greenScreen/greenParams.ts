import { GreenScreenKind, GreenScreenColor } from "#common/filters.ts";
import { isSameString, textOf } from "#common/text.ts";
import {
  MatteRegionShape,
  PREVIEW_REFERENCE_WIDTH as EDITOR_WIDTH,
} from "#renderer/base/tables/material.ts";
import { MaskShape } from "#streaming/direction/greenScreen/maskShape.ts";

/**
 * How a green screen is set, in the service's words and in the filter's. Both ways are each other's inverse,
 * so that what was read can be put back.
 */

/** The service's record; numbers may come as texts. */
export interface GreenScreenParams {
  readonly GreenScreenType?: unknown;
  readonly GreenScreenR?: unknown;
  readonly GreenScreenG?: unknown;
  readonly GreenScreenB?: unknown;
  /** From 0 to 1, as the next three. */
  readonly GreenScreenSimilarity?: unknown;
  readonly GreenScreenDeshadow?: unknown;
  readonly GreenScreenSmoothness?: unknown;
  readonly GreenScreenSpill?: unknown;
  readonly GreenScreenCorrosionIntensity?: unknown;
  readonly GreenScreenYellowProtect?: unknown;
  readonly GreenScreenFaceProtect?: unknown;
  readonly GreenScreenEnableUnmask?: unknown;
  /** Parts of the picture, from 0 to 1. */
  readonly GreenScreenUnmask?: unknown;
}

type Settings = Readonly<Record<string, unknown>>;
interface Size {
  readonly width: number;
  readonly height: number;
}

/** What the filter says of one of its settings. */
export interface FilterValue {
  readonly value: unknown;
  readonly max: number | undefined;
}
type Read = (name: string) => FilterValue;

const kinds = Object.values<string>(GreenScreenColor);
const prefixOf = (kind: number) => (kind === GreenScreenKind.GREEN ? "" : `${kind}_`);

const strengths = [
  ["GreenScreenSimilarity", "similarity"],
  ["GreenScreenDeshadow", "deshadow"],
  ["GreenScreenSmoothness", "smoothness"],
  ["GreenScreenSpill", "spill"],
] as const;
const guards = [
  ["GreenScreenYellowProtect", "yellow_protect"],
  ["GreenScreenFaceProtect", "face_protect"],
] as const;

/** `camera` is the size of its picture; without one no region can be told. */
export function paramsOf(read: Read, camera: Size | undefined): GreenScreenParams {
  const kind = Number(read("screen_type").value) || GreenScreenKind.GREEN;
  const own = (name: string) => read(prefixOf(kind) + name);
  return {
    GreenScreenType: kinds[kind],
    GreenScreenR: read("color_r").value,
    GreenScreenG: read("color_g").value,
    GreenScreenB: read("color_b").value,
    ...Object.fromEntries(strengths.map(([name, setting]) => [name, share(own(setting))])),
    GreenScreenCorrosionIntensity: own("corrosionintensity").value,
    ...Object.fromEntries(guards.map(([name, setting]) => [name, own(setting).value])),
    GreenScreenEnableUnmask: read("is_open_unmask").value,
    GreenScreenUnmask: camera ? unmaskOf(read("unmask_regions").value, camera) : [],
  };
}

/** The filter's settings for such a record; what it does not hold stays as it is. */
export function settingsOf(
  params: GreenScreenParams,
  read: Read,
  camera: Size | undefined,
): Settings {
  const kind = kinds.indexOf(textOf(params.GreenScreenType));
  if (kind < 0) throw new Error(`unknown kind of green screen: ${textOf(params.GreenScreenType)}`);
  const prefix = prefixOf(kind);
  const plain = kind === GreenScreenKind.GREEN ? [0, 1, 0] : [0, 0, 1];
  const colour = [params.GreenScreenR, params.GreenScreenG, params.GreenScreenB];
  const isNamed = colour.every((part) => numberIn(part) !== undefined);
  const [color_r, color_g, color_b] = isNamed ? colour.map(Number) : plain;
  const settings: Record<string, unknown> = { screen_type: kind, color_r, color_g, color_b };
  for (const [name, setting] of strengths) {
    const part = numberIn(params[name]);
    const { max } = read(prefix + setting);
    // a cloth that is like nothing at all is none: then the record says nothing of it
    if (part === undefined || !max || (setting === "similarity" && part === 0)) continue;
    settings[prefix + setting] = Math.round(part * max);
  }
  const erosion = numberIn(params.GreenScreenCorrosionIntensity);
  if (erosion !== undefined) settings[`${prefix}corrosionintensity`] = Math.trunc(erosion);
  for (const [name, setting] of guards)
    if (isGiven(params[name])) settings[prefix + setting] = isOn(params[name]);
  if (isGiven(params.GreenScreenEnableUnmask))
    settings["is_open_unmask"] = isOn(params.GreenScreenEnableUnmask);
  const isOpen = isOn(settings["is_open_unmask"] ?? read("is_open_unmask").value);
  const { GreenScreenUnmask: regions } = params;
  if (camera && isOpen && Array.isArray(regions) && regions.length > 0)
    settings["unmask_regions"] = JSON.stringify(regions.flatMap((each) => regionOf(each, camera)));
  return settings;
}

function share({ value, max }: FilterValue): number | undefined {
  const number = numberIn(value);
  return number === undefined || !max ? undefined : number / max;
}

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== "";
const isOn = (value: unknown) => isSameString(value, true) || isSameString(value, 1);
function numberIn(value: unknown): number | undefined {
  const number = isGiven(value) ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

const heightOn = ({ width, height }: Size) => (EDITOR_WIDTH * height) / width;

function unmaskOf(text: unknown, camera: Size): readonly object[] {
  let regions: unknown;
  try {
    regions = JSON.parse(textOf(text) || "[]");
  } catch {
    return []; // a damaged list tells nothing
  }
  const [w, h] = [EDITOR_WIDTH, heightOn(camera)];
  return (Array.isArray(regions) ? (regions as Settings[]) : []).flatMap((region): object[] => {
    const [x, y, width, height, radius] = numbersIn(region, [
      "pos_x",
      "pos_y",
      "width",
      "height",
      "radius",
    ]);
    if (x === undefined || y === undefined) return [];
    if (region["shape"] === MatteRegionShape.CIRCLE && radius !== undefined) {
      const coord = { x: (x - radius) / w, y: (y - radius) / h };
      const size = { w: (2 * radius) / w, h: (2 * radius) / h };
      return [{ type: MaskShape.CIRCLE, coord: { ...coord, ...size } }];
    }
    if (region["shape"] !== MatteRegionShape.RECTANGLE) return [];
    if (width === undefined || height === undefined) return [];
    const coord = { x: x / w, y: y / h, w: width / w, h: height / h };
    return [{ type: MaskShape.RECT, coord }];
  });
}

function regionOf(given: unknown, camera: Size): readonly object[] {
  const { type, coord = {} } = (given ?? {}) as { type?: unknown; coord?: Settings };
  const [x, y, w, h] = numbersIn(coord, ["x", "y", "w", "h"]);
  if (x === undefined || y === undefined || w === undefined) return [];
  const [pos_x, pos_y] = [x * EDITOR_WIDTH, y * heightOn(camera)];
  if (type === MaskShape.CIRCLE) {
    const radius = (w * EDITOR_WIDTH) / 2;
    return [
      { shape: MatteRegionShape.CIRCLE, pos_x: pos_x + radius, pos_y: pos_y + radius, radius },
    ];
  }
  if (type !== MaskShape.RECT || h === undefined) return [];
  const size = { width: w * EDITOR_WIDTH, height: h * heightOn(camera) };
  return [{ shape: MatteRegionShape.RECTANGLE, pos_x, pos_y, ...size }];
}

const numbersIn = (record: Settings, names: readonly string[]) =>
  names.map((name) => numberIn(record[name]));
