/*
 * Checks the pure functions that choose, order and remember guides. No store is needed: each
 * function returns a new record, which the tests hand on to the next.
 */
import { expect, test } from "vitest";

import {
  directGuides,
  EMPTY_GUIDE_STORAGE,
  findGuideConfigForVersion,
  type GuideItem,
  syncGuideStorageVersions,
  tourSteps,
  withSeen,
} from "#renderer/ui/guide/guideConfig.ts";

/**
 * `order` is unknown here as in the type, so a test can pass text.
 */
const item = (dataAttributeId: string, order?: unknown): GuideItem => ({
  dataAttributeId,
  type: "tour",
  order,
});

const generation = (minVersion: string) => ({
  popover: { minVersion, data: [item("footer"), item("panel")] },
});

test("the first set that holds for the version is taken, none without a least version", () => {
  const sets = [
    { data: [] },
    { minVersion: "2.9.0", maxVersion: "2.10.0", data: [] },
    { minVersion: "2.10.0", data: [] },
  ];
  // 2.10.1 lies past the second set's upper bound, which itself still counts: 2.10.0 takes that
  // set, as it comes before the third.
  expect(findGuideConfigForVersion("2.10.1", sets)).toBe(sets[2]);
  expect(findGuideConfigForVersion("2.10.0", sets)).toBe(sets[1]);
  expect(findGuideConfigForVersion("2.8.0", sets)).toBeUndefined();
});

test("steps follow their whole numbers", () => {
  // "2" is text and counts as 0, so it goes before 1.
  const data = [item("three", 3), item("text", "2"), item("one", 1)];
  const steps = tourSteps({ tour: { minVersion: "1", data } });
  expect(steps.map(({ dataAttributeId }) => dataAttributeId)).toEqual(["text", "one", "three"]);
});

test("what was seen stays away until a new generation comes", () => {
  // Syncing stores 7.0.0 with no keys. The same version later keeps "footer" as seen, while 7.1.0
  // differs and clears it.
  const first = syncGuideStorageVersions(EMPTY_GUIDE_STORAGE, generation("7.0.0"));
  const seen = withSeen(first, "popover", ["footer"]);
  const shown = (minVersion: string) =>
    directGuides(
      generation(minVersion),
      syncGuideStorageVersions(seen, generation(minVersion)),
    ).map(({ dataAttributeId }) => dataAttributeId);
  expect(shown("7.0.0")).toEqual(["panel"]);
  expect(shown("7.1.0")).toEqual(["footer", "panel"]);
});
