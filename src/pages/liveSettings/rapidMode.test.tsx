/*
 * Checks when rapid mode is offered, and that a refused toggle leaves the stored mode alone.
 */
import { expect, test } from "vitest";

import { LiveMode } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { isRapidModeFor, toggleRapidMode } from "#pages/liveSettings/rapidMode.ts";
import { localStore, rapidModeStore } from "#renderer/base/stores.ts";

const open = { isDisabled: false, isForced: false };
/**
 * One end is a string and the other a number, as both forms are accepted; both ends belong to the
 * range.
 */
const range = { min_power: "400", max_power: 800 };

test.each([
  [400, range, open, true],
  [800, range, open, true],
  [900, range, open, false],
  [900, { min_power: 400 }, open, true],
  [undefined, undefined, open, false],
  [undefined, undefined, { ...open, isForced: true }, true],
  [500, range, { isDisabled: true, isForced: true }, false],
])("power %j in %j with %j", (power, allowed, switches, expected) => {
  expect(isRapidModeFor(power, allowed, switches)).toBe(expected);
});

test("a recording is not ended by the restart that the mode needs", () => {
  rapidModeStore.set("liveMode", LiveMode.NORMAL);
  localStore.set(StoreKey.RECORD_STATUS, StreamingState.RECORDING_STARTED);
  // The refusal comes before a relaunch is marked or timed, so this test starts no timer.
  expect(toggleRapidMode(true)).toBe(false);
  expect(rapidModeStore.get("liveMode")).toBe(LiveMode.NORMAL);
  // The store is shared, so the recording must not outlast this test.
  localStore.delete(StoreKey.RECORD_STATUS);
});
