/*
 * Checks the pure functions behind the line editor: conversion from and to the stored form,
 * layout, adding, removing and dragging lines, and reading saved text. Lines are parts of the
 * picture's height, and HEIGHT turns them into pixels. Tests that need other scales spread `usual`
 * into a new object, so the shared value stays unchanged between them.
 */
import { expect, test } from "vitest";

import {
  addLine,
  beginDrag,
  DEFAULT_INFO,
  dragTo,
  editorSize,
  infoOf,
  layoutOf,
  readInfo,
  removeLine,
  segmentsOf,
} from "#pages/sourceEdit/camera/legs/segments.ts";

const HEIGHT = 300;
const usual = segmentsOf(DEFAULT_INFO);

test("an area of twice its height makes the picture longer, and is kept as 1 more", () => {
  expect(layoutOf(usual, HEIGHT).height).toBeCloseTo(HEIGHT);
  // The middle area covers 0.72 - 0.63 = 0.09 of 300, so doubling it adds 27.
  const stretched = { ...usual, scales: [1, 2, 1] };
  expect(layoutOf(stretched, HEIGHT).height).toBeCloseTo(327);
  expect(infoOf(stretched, 0.1)).toEqual({ ...DEFAULT_INFO, intensity: [0, 1, 0], startpos: 0.1 });
  expect(segmentsOf({ ...DEFAULT_INFO, intensity: [0.3, -0.5, 5] }).scales).toEqual([1.3, 0.5, 2]);
});

test("a new line goes below the others, above them, or nowhere", () => {
  // A line below would lie at 0.95 and leave 15 pixels, not more than the 16 needed, so 0.45 is
  // halved instead.
  expect(addLine(usual, HEIGHT)).toEqual({
    lines: [0.225, 0.45, 0.63, 0.72, 0.9],
    scales: [1, 1, 1, 1],
  });
  expect(addLine({ lines: [0.4, 0.6], scales: [1] }, HEIGHT)?.lines).toEqual([0.4, 0.6, 0.8]);
  expect(addLine({ lines: [0.05, 0.95], scales: [1] }, HEIGHT)).toBeUndefined();
});

// An outer line takes its outer area's scale with it; an inner one leaves a merged area at 1.
test.each([
  [0, [0.63, 0.72, 0.9], [1.5, 2]],
  [1, [0.45, 0.72, 0.9], [1, 2]],
  [3, [0.45, 0.63, 0.72], [0.5, 1.5]],
])("without line %i", (line, lines, scales) => {
  expect(removeLine({ ...usual, scales: [0.5, 1.5, 2] }, line)).toEqual({ lines, scales });
});

test("a dragged line follows the pointer through a stretched area and never passes its neighbours", () => {
  const segments = { ...usual, scales: [2, 1, 1] };
  const drag = beginDrag(segments, 1, HEIGHT);
  // 12 pixels of an area of twice its height are 6 of the camera's
  expect(dragTo(segments, drag, drag.y - 12, HEIGHT).lines[1]).toBeCloseTo(0.63 - 6 / HEIGHT);
  // The pointer is held to 151 and 265, which puts the line at 0.4767 and 0.6667, between 0.45 and
  // 0.72.
  for (const y of [-1000, 1000]) {
    const { lines } = dragTo(segments, drag, y, HEIGHT);
    expect(lines).toEqual(lines.toSorted((a, b) => a - b));
    expect(new Set(lines).size).toBe(4);
  }
});

test.each([
  ["1920x1080", 355.56, 200],
  ["1080x1920", 168.75, 300],
  ["", 168.75, 300],
])("a camera of %s is edited at %d x %d", (resolution, width, height) => {
  expect(editorSize(resolution)).toEqual({ width: expect.closeTo(width, 1), height });
});

test("a damaged text gives nothing, an empty one the usual lines", () => {
  expect(readInfo("")).toBe(DEFAULT_INFO);
  expect(readInfo("{")).toBeUndefined();
  expect(readInfo("null")).toBeUndefined();
});
