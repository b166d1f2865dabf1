/*
 * Checks pkResult for one host, including a host without rivals and ties at the top.
 */
import { expect, test } from "vitest";

import { pkResult } from "#streaming/linkmic/pkResult.ts";

test.each([
  [["10", "9", "10"], "WIN"],
  [["10", "10"], "EVEN"],
  [["0"], "EVEN"],
  [["9", "10", "2"], "LOSE"],
  [["100", "20"], "WIN"],
  [["5", "5", "5"], "EVEN"],
])("own score and the others' %j: %s", ([own, ...others], result) => {
  // Rivals get ids of their own, so none replaces me.
  const rivals = others.map((score, index) => [`rival${index}`, { score }]);
  expect(pkResult({ me: { score: own! }, ...Object.fromEntries(rivals) }, "me")).toBe(result);
});
