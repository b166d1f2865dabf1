import { execFileSync } from "node:child_process";

import type { Locator } from "playwright-core";
import { expect } from "vitest";

import { type Program, soon } from "./program.ts";

/**
 * With the mouse of the screen: a window that lets it through, or lies beneath another, can still be
 * pressed through its page.
 */
export async function press(program: Program, button: Locator, times = 1): Promise<void> {
  const env = { ...process.env, DISPLAY: program.display };
  const mouse = (...words: (string | number)[]) =>
    execFileSync("xdotool", words.map(String), { env });
  // a page that has just come may draw itself anew, and its window may not stand in its place yet
  const reach = async () => {
    const box = await button.boundingBox();
    if (!box) return "not to be seen";
    const [left, top] = await button.page().evaluate<[number, number]>("[screenX, screenY]");
    const [x, y] = [left + box.x + box.width / 2, top + box.y + box.height / 2].map(Math.round);
    mouse("mousemove", x! - 1, y!, "mousemove", x!, y!); // it is felt only where it moves
    const isReached = await button.evaluate((element) => element.matches(":hover"));
    return isReached ? "reached" : `not beneath the mouse at ${x},${y}`;
  };
  await expect.poll(reach, { ...soon, message: String(button) }).toBe("reached");
  mouse("click", "--repeat", times, "--delay", 80, 1);
}
