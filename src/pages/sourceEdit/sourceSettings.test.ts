import { expect, test } from "vitest";

import { PropertyType, SourceType } from "#common/sources.ts";
import { completeSettings, updateOf } from "#pages/sourceEdit/sourceSettings.ts";

const { IMAGE, MEDIA, SLIDERSHOW, CAMERA, DECKLINK } = SourceType;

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
  const shown = { file: "a", local_file: "a", input: "a", files: [{ value: "1.png" }] };
  expect(updateOf(type, changes, shown)).toEqual(sent);
});

const card = (name: string, value: string, enable = true) => ({ name, value, enable });

test("a capture card gets the first one that can be used, or none", () => {
  const property = {
    name: "device_hash",
    desc: "",
    property_type: PropertyType.LIST,
    enable: true,
  };
  const chosen = (combo_list: ReturnType<typeof card>[]) =>
    completeSettings(DECKLINK, [{ ...property, combo_list }], {}).settings;
  const cards = [card("", "x"), card("Mini", "off", false), card("Duo", "2"), card("Quad", "4")];
  expect(chosen(cards)).toEqual({
    device_hash: "2",
    device_name: "Duo",
    mode_name: "Auto",
    mode_id: -1,
  });
  expect(chosen([])).toMatchObject({ device_hash: "", device_name: "" });
});
