/*
 * Builds small status records and checks against them which place findHotStreamPlace picks and
 * when keepsPlace lets a device stay.
 */
import { expect, test } from "vitest";

import { findHotStreamPlace, keepsPlace } from "#streaming/state/hotStream.ts";

const place = (subUnitType: string, subStreamStatus: boolean) => ({
  subUnitType,
  subStreamStatus,
  subUnitLiveIdStr: `live ${subUnitType}`,
  subUnitQvrtIdStr: `a_b_${subUnitType}`,
  curInputStreamUrl: "rtmp://in",
});
/**
 * Each flag in taken makes one place whose subUnitType is its index as text: unit(true, true,
 * false) has place "0" taken and place "1" free.
 */
const unit = (fixedStreamStatus: boolean, ...taken: boolean[]) => ({
  unit: "u",
  fixedStreamStatus,
  subUnitHotStreamInfoList: taken.map((isTaken, index) => place(String(index), isTaken)),
});
const find = (usesNewCheck: boolean, ...units: ReturnType<typeof unit>[]) =>
  findHotStreamPlace({ unitHotStreamInfoList: units }, { loginId: "9", usesNewCheck });

test("the first free place of the first unit that has one", () => {
  const found = find(false, unit(true, true, true), unit(true, true, false));
  expect(found).toMatchObject({ isMain: false, info: { unit: "u", subUnitType: "1" } });
  // A reserve place swaps the last part of its id for the login id, so a_b_1 becomes a_b_9.
  expect(found?.support).toMatchObject({ type: 1, sub_unit_qvrt_id: "a_b_9" });
  expect(find(false, unit(true, true, true))).toBeUndefined();
});

test("who is alone in a unit is its main stream, and asks before he takes over another's", () => {
  expect(find(false, unit(false, false))).toMatchObject({ isMain: true, takesOver: false });
  // With the new check the taken places alone decide who is main; fixedStreamStatus then only
  // tells whether that means taking over.
  expect(find(true, unit(true, false, false))).toMatchObject({ isMain: true, takesOver: true });
  expect(find(true, unit(true, true, false))).toMatchObject({ isMain: false, takesOver: false });
});

// Units are walked in order: a free place in v ends the search before u is reached, while a full v
// is passed over.
test.each([
  ["its own, though there is a free one beside it", [unit(true, true, false)], true],
  [
    "another unit's, once the service names that first",
    [{ ...unit(true, false), unit: "v" }, unit(true, true)],
    false,
  ],
  [
    "its own, while all others are full",
    [{ ...unit(true, true), unit: "v" }, unit(true, true)],
    true,
  ],
])("on the air a device's place is %s", (_, units, isKept) => {
  const own = { unit: "u", subUnitType: "0" };
  expect(keepsPlace({ unitHotStreamInfoList: units }, own)).toBe(isKept);
});
