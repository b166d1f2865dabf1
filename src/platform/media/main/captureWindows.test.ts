import { expect, test } from "vitest";

import { windowsFor } from "#platform/media/main/captureWindows.ts";
import type { OpenWindow } from "#platform/media/main/openWindows.ts";

const window = (handle: number, title: string, known: Partial<OpenWindow> = {}): OpenWindow => ({
  handle,
  title,
  program: "browser.exe",
  isEverywhere: false,
  marks: [],
  neighbours: [],
  ...known,
});
const chosen = "Shop: sale:@chosen:browser.exe";
const own = { marks: ["@chosen"] };
const beside = { neighbours: ["@chosen"] };

test.each([
  ["the chosen one, whatever its title", [window(1, "Shop: sale"), window(2, "Mail", own)], [2]],
  ["the one opened anew", [window(3, "Shop: sale"), window(4, "Mail")], [3]],
  ["none of those that stood beside it", [window(5, "Shop: sale", beside)], []],
  ["no window of another program", [window(6, "Shop: sale", { program: "mail.exe" })], []],
  ["all that could be it", [window(7, "Shop: sale"), window(8, "Shop: sale")], [7, 8]],
])("a shared window is found again: %s", (_, open, found) => {
  expect(windowsFor(chosen, open).map(({ handle }) => handle)).toEqual(found);
});

test("an old choice knows only title and program, and is that window from then on", () => {
  const old = "Shop: sale:browser.exe";
  expect(windowsFor(old, [window(1, "Shop: sale")])).toHaveLength(1);
  expect(windowsFor(old, [window(1, "Mail", { marks: [old] })])).toHaveLength(1);
});
