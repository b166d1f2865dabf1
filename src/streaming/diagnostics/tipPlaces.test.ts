import { expect, test } from "vitest";

import { makeRoom } from "#streaming/diagnostics/tipPlaces.ts";

test("a fourth toast takes the place of the first that matters less, or is not shown", () => {
  const three = [2, 1, 1].map((order, index) => ({ key: String(index), order }));
  expect(makeRoom(three.slice(1), 0)).toEqual(three.slice(1));
  expect(makeRoom(three, 2)?.map(({ key }) => key)).toEqual(["0", "2"]);
  expect(makeRoom(three, 1)).toBeUndefined();
});
