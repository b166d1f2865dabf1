import { execFileSync } from "node:child_process";

import type { Locator } from "playwright-core";
import { expect } from "vitest";

import { type Program, soon } from "./program.ts";

/*
 * The mouse and the keys of the screen: a window that lets them through, or lies beneath another, can still be
 * pressed through its page.
 */

/** In the words of xdotool. */
export function hand(program: Program, ...words: readonly (string | number)[]): void {
  execFileSync("xdotool", words.map(String), { env: { ...process.env, DISPLAY: program.display } });
}

/** Completes when the element feels the mouse. */
export async function pointAt(program: Program, element: Locator): Promise<void> {
  // a page that has just come may draw itself anew, and its window may not stand in its place yet
  const reach = async () => {
    const box = await element.boundingBox();
    if (!box) return "not to be seen";
    const [left, top] = await element.page().evaluate<[number, number]>("[screenX, screenY]");
    const [x, y] = [left + box.x + box.width / 2, top + box.y + box.height / 2].map(Math.round);
    hand(program, "mousemove", x! - 1, y!, "mousemove", x!, y!); // it is felt only where it moves
    const isReached = await element.evaluate((each) => each.matches(":hover"));
    return isReached ? "reached" : `not beneath the mouse at ${x},${y}`;
  };
  await expect.poll(reach, { ...soon, message: String(element) }).toBe("reached");
}

export async function press(program: Program, element: Locator, times = 1): Promise<void> {
  await pointAt(program, element);
  hand(program, "click", "--repeat", times, "--delay", 80, 1);
}

export async function pressRight(program: Program, element: Locator): Promise<void> {
  await pointAt(program, element);
  hand(program, "click", 3);
}

/** Holds the element until that has come of it. */
export async function drag(
  program: Program,
  element: Locator,
  by: readonly [x: number, y: number],
  hasCome: () => Promise<unknown>,
): Promise<void> {
  await pointAt(program, element);
  hand(program, "mousedown", 1);
  const half = by.map((length) => Math.trunc(length / 2));
  for (const way of [half, by.map((length, index) => length - half[index]!)])
    hand(program, "sleep", 0.1, "mousemove_relative", "--", ...way);
  try {
    await hasCome();
  } finally {
    hand(program, "mouseup", 1);
  }
}
