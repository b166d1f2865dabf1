import { expect, test } from "vitest";

import { WindowType } from "#common/windowType.ts";
import { normalizeAccelerator } from "#shell/windows/keyBindings.ts";
import { windowKey, type WindowSelector } from "#shell/windows/windowKey.ts";

const inner = encodeURIComponent(JSON.stringify({ url: "https://inner.example.org/" }));

test.each<[WindowType, WindowSelector, string | undefined]>([
  [WindowType.SOURCE_EDIT, { sourceId: "a", id: "b" }, "a"],
  [WindowType.SOURCE_EDIT, { id: "b" }, "b"],
  [WindowType.FILTER_EDIT, { sourceId: 7 }, "7"],
  [WindowType.FILTER_EDIT, { sourceId: { length: 1 } }, undefined],
  [WindowType.PROJECTION_DISPLAY, { id: "a", type: "source" }, "a"],
  [WindowType.PROJECTION_DISPLAY, { id: "b", type: "scene" }, "SCENE_PROJECTION"],
  [WindowType.IFRAME_MODAL, { url: "https://example.org/?a=1" }, "https://example.org/?a=1"],
  [
    WindowType.IFRAME_MODAL,
    { url: `https://example.org/?a=1&pageInfo=${inner}` },
    "https://inner.example.org/",
  ],
  [
    WindowType.IFRAME_MODAL,
    { url: "https://example.org/?a=1&pageInfo={" },
    "https://example.org/?a=1&pageInfo={",
  ],
  [WindowType.ABOUT, { id: "a" }, undefined],
])("a %s window of %j has the key %j", (type, selector, key) => {
  expect(windowKey(type, selector)).toBe(key);
});

test.each([
  ["Shift+ctrl+I", "ctrl+shift+i"],
  ["f11", "f11"],
  ["Alt+Space", "alt+ "],
])("the accelerator %s is the key %j", (accelerator, key) => {
  expect(normalizeAccelerator(accelerator)).toBe(key);
});
