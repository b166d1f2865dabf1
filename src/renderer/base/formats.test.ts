import { expect, test } from "vitest";

import { isIPv4, isStreamUrl, replaceQueryParam } from "#renderer/base/addresses.ts";
import {
  abbreviateCount,
  fillTemplate,
  formatBytes,
  formatDuration,
} from "#renderer/base/formats.ts";
import { mapRange, safeDivide, zipArrays } from "#renderer/base/functionsWithoutUse.ts";
import { deepCopyPlain, deepStringify, parseNumericStrings } from "#renderer/base/plainData.ts";

test.each([
  [abbreviateCount(999), "999"],
  [abbreviateCount(1500), "1.5k"],
  [abbreviateCount(9999), "10.0k"],
  [abbreviateCount(12_345), "1.2w"],
  [formatDuration({ minutes: 5, seconds: 7 }), "05:07"],
  [formatDuration({ days: 1, minutes: 5 }), "01:00:05:00"],
  [formatBytes(1023), "1023B"],
  [formatBytes(1536), "1.5KB"],
  [formatBytes(2048, { originalUnit: "MB" }), "2GB"],
  [fillTemplate("v${version}-${count}-${gone}", { version: "1.2", count: 0 }), "v1.2--"],
  [mapRange(0.5, [0.5, 2], [-0.5, 1], 0.02), -0.5],
  [mapRange(1.013, [0.5, 2], [-0.5, 1], 0.02).toFixed(4), "0.0200"],
  [mapRange(9, [0.5, 2], [-0.5, 1]), 1],
  [safeDivide(1, 0), undefined],
  [isIPv4("rtsp://192.168.1.20/live"), true],
  [isIPv4("1.2.300.4"), false],
  [isStreamUrl("RTMP://push.test/live"), true],
  [
    replaceQueryParam("https://a.test/?liveId=1&id=2", "id", "$&3"),
    "https://a.test/?liveId=1&id=$&3",
  ],
  [replaceQueryParam("https://a.test/?ID=1", "id", "2"), "https://a.test/?id=2"],
])("%j is %j", (result, expected) => {
  expect(result).toBe(expected);
});

test("plain data takes another form without losing anything", () => {
  const ids = { id: "22077351061234567890", level: "3", rate: ".5", list: ["7", "1."], raw: "5" };
  expect(parseNumericStrings(ids, ["raw"])).toEqual({
    id: "22077351061234567890", // as a number it would be another id
    level: 3,
    rate: 0.5,
    list: [7, "1."],
    raw: "5",
  });
  expect(deepStringify({ a: null, b: [1, true] })).toEqual({ a: "null", b: ["1", "true"] });
  expect(deepCopyPlain({ list: [{ a: 1 }], beamMsgInstance: {}, call: () => 1 })).toEqual({
    list: { 0: { a: 1 } },
  });
});

test("lists side by side: gaps are null, and a key stands once in a column", () => {
  expect(zipArrays([[1, 2], [3]])).toEqual([
    [1, 3],
    [2, null],
  ]);
  expect(
    zipArrays([["a"], ["a"], ["b", "c"]], { keepNull: false, getUniqueKey: (x) => x }),
  ).toEqual([["a", "b"], ["c"]]);
});
