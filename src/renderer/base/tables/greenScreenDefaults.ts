import { ChromaColor, GreenScreenKind } from "#common/filters.ts";

const defaults = {
  liveId: "291065113108",
  bgId: "0",
  enabled: "true",
  unmaskRegionSelectEnabled: "true",
  hasGreenScreen: "true",
  similarity: 1 as number | string,
  smoothness: 80 as number | string,
  spill: 1000 as number | string,
};

/** What the green-screen page starts with; a key in the page's address wins, and is a text then. */
export const GREEN_SCREEN_URL_DEFAULTS: Readonly<typeof defaults> = {
  ...defaults,
  ...Object.fromEntries(
    [...new URLSearchParams(location.search)].filter(([key]) => Object.hasOwn(defaults, key)),
  ),
};

/** What each kind of screen has of its own; blue and others under the prefixes "1_" and "2_". */
const perKind = {
  similarity: Number(GREEN_SCREEN_URL_DEFAULTS.similarity),
  smoothness: Number(GREEN_SCREEN_URL_DEFAULTS.smoothness),
  spill: Number(GREEN_SCREEN_URL_DEFAULTS.spill),
  corrosionintensity: 0,
  deshadow: 0,
  yellowProtect: false,
};
type PerKind = typeof perKind;
const prefixed = <Prefix extends string>(prefix: Prefix) =>
  Object.fromEntries(Object.entries(perKind).map(([key, value]) => [prefix + key, value])) as {
    [Key in keyof PerKind as `${Prefix}${Key}`]: PerKind[Key];
  };

export const GREEN_SCREEN_SETTING_DEFAULTS = {
  enabled: false,
  color: { type: ChromaColor.green, r: 0, g: 1, b: 0 },
  unmaskRegions: "[]",
  isOpenUnmask: false,
  screen_type: GreenScreenKind.GREEN,
  ...perKind,
  ...prefixed("1_"),
  ...prefixed("2_"),
} as const;
