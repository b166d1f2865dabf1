import { expect, test } from "vitest";

import { chosenOf } from "#platform/media/client/propertyChoices.ts";

test("a camera is known by its name when its id has changed, and named when it is unplugged", () => {
  const webcam = { name: "HD Webcam", value: "HD Webcam:2", enable: true };
  const plain = { name: "自动", value: 0, enable: true };
  const cases: [unknown, object | undefined][] = [
    ["HD Webcam:2", webcam],
    ["HD Webcam:1", webcam],
    ["HD Web:2", { name: "HD Web", value: "HD Web:2", enable: false }],
    ["Shop:@a1-b:browser.exe", { name: "Shop", value: "Shop:@a1-b:browser.exe", enable: false }],
    [0, plain],
    ["", undefined],
    [undefined, undefined],
  ];
  for (const [value, chosen] of cases) expect(chosenOf([webcam, plain], value)).toEqual(chosen);
});
