/*
 * Checks how a processor's name becomes a rating, a rating a level, and a level the number that
 * rules compare, on tables small enough to work out by hand.
 */
import { expect, test } from "vitest";

import {
  devicePowersOf,
  getBestMatchComputingPowerInfo,
  getPowerLevel,
} from "#streaming/sdk/bridge/computingPower.ts";

const known = [
  { name: "Intel Core i5-9400F", power: 40 },
  { name: "Intel Core i7-9700K", power: 70 },
];

// Without its empty words the first name is exactly "Intel Core i7-9700K". An unrelated name still
// gets a rating, an empty one gets none.
test.each([
  ["Intel(R) Core(TM) i7-9700K CPU @ 3.60GHz", ["(R)", "(TM)", " CPU", "@ 3.60GHz"], 70],
  ["something else", [], 40],
  ["", [], undefined],
])("%s is rated like the most similar name", (name, emptyWords, power) => {
  expect(getBestMatchComputingPowerInfo(name, known, emptyWords)?.power).toBe(power);
});

const levels = {
  low: { min_power: 0, max_power: 40 },
  high: { min_power: "40", max_power: "100" },
};

// 40 lies within both levels and the later one wins; the text bounds of "high" are compared as
// numbers.
test.each([
  [-1, ""],
  [0, "low"],
  [40, "high"],
  [100, "high"],
  [101, ""],
])("power %d has the last level that includes it", (power, level) => {
  expect(getPowerLevel(levels, power)).toBe(level);
});

test.each([
  ["3", { cpuLevel: 3, gpu: [{ name: "card", gpuLevel: 2 }] }],
  ["C3", { cpuLevel: 3, gpu: [{ name: "card", gpuLevel: 2 }] }],
  ["", undefined],
])("a processor of level '%s' as rules read it", (powerLevel, powers) => {
  const CPU = { name: "processor", power: 60, powerLevel };
  const GPU = [{ name: "card", power: 30, powerLevel: "G2" }];
  expect(devicePowersOf({ CPU, GPU })).toEqual(powers);
});
