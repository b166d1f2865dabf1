import { expect, test } from "vitest";

import { pressedShortcut, shortcutOf } from "#renderer/base/keyNames.ts";

const [CTRL, K, PLUS, TAKEN] = [17, 75, 107, 229];
const free = { key: "", altKey: false, ctrlKey: false, shiftKey: false, metaKey: false };

test.each([
  ["a key alone", { keyCode: K }, "k", "k"],
  ["with one held", { keyCode: K, altKey: true }, "alt+k", "alt+k"],
  ["a held one is among its own modifiers", { keyCode: CTRL, ctrlKey: true }, "ctrl", "ctrl"],
  [
    "a sign that would part the names",
    { keyCode: PLUS, shiftKey: true },
    "shift+plus",
    "shift+plus",
  ],
  [
    "of several held ones the first is kept, and no other set is heard",
    { keyCode: K, altKey: true, ctrlKey: true },
    "alt+k",
    undefined,
  ],
  ["what the input method takes", { keyCode: TAKEN }, undefined, undefined],
])("%s", (_, pressed, kept, heard) => {
  expect(shortcutOf({ ...free, ...pressed })).toBe(kept);
  expect(pressedShortcut({ ...free, ...pressed })).toBe(heard);
});
