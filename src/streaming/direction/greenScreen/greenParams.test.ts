import { expect, test } from "vitest";

import { paramsOf, settingsOf } from "#streaming/direction/greenScreen/greenParams.ts";

const camera = { width: 1920, height: 1080 };
const readerOf = (settings: Readonly<Record<string, unknown>>) => (name: string) => ({
  value: settings[name],
  max: /intensity|protect|color|screen|mask/.test(name) ? undefined : 1000,
});

const regions = [
  { shape: 0, pos_x: 21.3, pos_y: 10, width: 40, height: 20 },
  { shape: 1, pos_x: 100, pos_y: 60, radius: 21.3 },
];
const setFor = (kind: number, prefix: string, colour: readonly number[]) => ({
  screen_type: kind,
  color_r: colour[0],
  color_g: colour[1],
  color_b: colour[2],
  [`${prefix}similarity`]: 500,
  [`${prefix}deshadow`]: 0,
  [`${prefix}smoothness`]: 80,
  [`${prefix}spill`]: 1000,
  [`${prefix}corrosionintensity`]: 2,
  [`${prefix}yellow_protect`]: true,
  [`${prefix}face_protect`]: false,
  is_open_unmask: true,
});

test.each([
  ["green", setFor(0, "", [0.1, 0.7, 0.2])],
  ["blue", setFor(1, "1_", [0, 0, 1])],
  ["of another colour", setFor(2, "2_", [0.5, 0.5, 0.1])],
])("what was read of a cloth that is %s can be put back", (_, settings) => {
  const read = readerOf({ ...settings, unmask_regions: JSON.stringify(regions) });
  const { unmask_regions: kept, ...back } = settingsOf(paramsOf(read, camera), read, camera);
  expect(back).toEqual(settings);
  const found = JSON.parse(String(kept)) as Record<string, number>[];
  for (const [index, region] of regions.entries())
    for (const [name, value] of Object.entries(region))
      expect(found[index]?.[name]).toBeCloseTo(value, 6);
});

test("a recommendation changes only what it names, whether in numbers or texts", () => {
  const params = {
    GreenScreenType: "blue",
    GreenScreenSimilarity: "0.4",
    GreenScreenFaceProtect: "1",
  };
  expect(settingsOf(params, readerOf({}), undefined)).toEqual({
    screen_type: 1,
    color_r: 0,
    color_g: 0,
    color_b: 1,
    "1_similarity": 400,
    "1_face_protect": true,
  });
});
