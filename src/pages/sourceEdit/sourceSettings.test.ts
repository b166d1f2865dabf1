/*
 * Checks which values an update of a source carries beside the host's changes, and which defaults
 * fill the settings that a source lacks. Both functions under test only turn input into output, so
 * each case is a set of values and the exact object expected.
 */
import { expect, test } from "vitest";

import { PropertyType, SourceType } from "#common/sources.ts";
import { completeSettings, updateOf } from "#pages/sourceEdit/sourceSettings.ts";

const { IMAGE, MEDIA, SLIDERSHOW, CAMERA } = SourceType;

test.each([
  [
    "a switch of a video keeps its file",
    MEDIA,
    { looping: true },
    { looping: true, file: "a", local_file: "a", input: "a" },
  ],
  [
    "a new file wins under every name",
    MEDIA,
    { input: "b" },
    { input: "b", file: "b", local_file: "b" },
  ],
  ["a picture as well", IMAGE, { file: "b" }, { input: "b", file: "b", local_file: "b" }],
  [
    "slides travel with their list",
    SLIDERSHOW,
    { loop: false },
    { loop: false, files: [{ value: "1.png" }] },
  ],
  ["a camera only with what has changed", CAMERA, { brightness: 3 }, { brightness: 3 }],
] as const)("%s", (_, type, changes, sent) => {
  // Every kind starts from the same values, so a missing name tells as much as a present one: the
  // slideshow case sends no path and the picture case no files.
  const shown = { file: "a", local_file: "a", input: "a", files: [{ value: "1.png" }] };
  expect(updateOf(type, changes, shown)).toEqual(sent);
});

test("what a source lacks has its default, and no capture card is chosen by itself", () => {
  // There is no value here, so device_hash gets no default although its list offers a card. The -1
  // of mode_id does count as a value.
  const property = { desc: "", property_type: PropertyType.LIST, enable: true };
  const cards = [{ name: "Duo", value: "2", enable: true }];
  const properties = [
    { ...property, name: "device_hash", combo_list: cards },
    { ...property, name: "mode_id", value: -1 },
  ];
  expect(completeSettings(properties, {}).settings).toEqual({ mode_id: -1 });
});
