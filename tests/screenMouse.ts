import { execFileSync } from "node:child_process";

import type { Locator } from "playwright-core";
import { expect, vi } from "vitest";

import { type Program, soon } from "./program.ts";

/**
 * With the mouse of the screen: a window that lets it through, or lies beneath another, can still be
 * pressed through its page.
 */
export async function press(program: Program, button: Locator, times = 1): Promise<void> {
  // a page that has just come may draw itself anew
  const box = await vi.waitFor(
    async () => (await button.boundingBox()) ?? expect.fail("the button is not to be seen"),
    soon,
  );
  const [left, top] = await button.page().evaluate<[number, number]>("[screenX, screenY]");
  const place = [left + box.x + box.width / 2, top + box.y + box.height / 2];
  const env = { ...process.env, DISPLAY: program.display };
  const move = ["mousemove", ...place.map((each) => String(Math.round(each)))];
  const words = [...move, "click", "--repeat", String(times), "--delay", "80", "1"];
  execFileSync("xdotool", words, { env });
}
