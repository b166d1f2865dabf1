/*
 * Checks where a single picture stands after the stream has been turned from 720 x 1280 to 1280 x
 * 720 and back. Each case sends commands through applyCommands and compares the rounded box, or
 * the whole item, with what is expected. The turn comes first and placeTurned after it, because
 * that command brings the sizes for which turned items wait.
 */
import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import { boxOf, type Size } from "#platform/media/programme/placement.ts";
import {
  Bounds,
  emptyProgramme,
  itemOf,
  type Programme,
  sceneOf,
  type Transform,
} from "#platform/media/programme/programme.ts";

const size = (width: number, height: number): Size => ({ width, height });
const place = (source: string, transform: Partial<Transform>): Command => ({
  do: "setTransform",
  scene: "S",
  source,
  transform,
});
const turn = (on: boolean): Command => ({ do: "setStream", settings: { IsLandscape: on } });

function sceneOfOne(transform: Partial<Transform>): Programme {
  return applyCommands(emptyProgramme, [
    { do: "createScene", uuid: "S", name: "S" },
    { do: "createSource", uuid: "a", type: SourceType.IMAGE, name: "a" },
    { do: "addItem", scene: "S", source: "a" },
    place("a", transform),
  ]);
}

/** Left, top, width and height. */
function seen(programme: Programme, picture: Size): number[] {
  const item = itemOf(sceneOf(programme, "S"), "a")!;
  const box = boxOf(item, () => picture);
  return box ? [box.x, box.y, box.width, box.height].map(Math.round) : [];
}

const { STRETCH } = Bounds;
const whole = { bounds: STRETCH, boundsWidth: 720, boundsHeight: 1280 };

// The card shows the sums: 180 x 320 shrinks by 720 / 1280 = 0.5625 to 101 x 180. It stood at the
// right and lower edges, so it goes to 1280 - 101.25 = 1178.75, rounded 1179, and to 720 - 180 =
// 540.
test.for<[what: string, picture: Size, upright: Partial<Transform>, wide: number[]]>([
  [
    "a wide camera across the middle",
    size(1280, 720),
    { y: 437.5, scaleX: 0.5625, scaleY: 0.5625 },
    [0, 0, 1280, 720],
  ],
  [
    "one that covered everything",
    size(1280, 720),
    { x: -777, scaleX: 1.78, scaleY: 1.78 },
    [0, 0, 1280, 720],
  ],
  ["an upright one", size(720, 1280), {}, [438, 0, 405, 720]],
  ["one that stands on its side", size(1280, 720), { x: 720, rotation: 90 }, [438, 0, 405, 720]],
  ["a card in the lower right corner", size(180, 320), { x: 540, y: 960 }, [1179, 540, 101, 180]],
  ["a background", size(100, 100), whole, [0, 0, 1280, 720]],
])(
  "%s has its place in a wide stream, and its old one in the next upright",
  ([, picture, upright, wide]) => {
    const before = sceneOfOne(upright);
    const turned = applyCommands(before, [
      turn(true),
      { do: "placeTurned", sizes: { a: picture } },
    ]);
    expect(seen(turned, picture)).toEqual(wide);
    // No sizes are sent after this turn: an item that nobody touched gets its former transform
    // back at once.
    const back = applyCommands(turned, [turn(false)]);
    expect(itemOf(sceneOf(back, "S"), "a")).toEqual(itemOf(sceneOf(before, "S"), "a"));
  },
);

// In the wide stream the card has scale 0.5625. Only moved, it grows by 1 / 0.5625 to 180 x 320
// again. Set to scale 1 there, it counts as resized and shrinks by 0.5625 to 101 x 180.
test.for<[how: string, change: Partial<Transform>, upright: number[]]>([
  ["moves", { x: 0, y: 0 }, [0, 0, 180, 320]],
  ["sizes", { x: 0, y: 0, scaleX: 1, scaleY: 1 }, [0, 0, 101, 180]],
])(
  "what the host %s in the wide stream keeps that in the next upright one, and its size unless he changed it",
  ([, change, upright]) => {
    const sizes = { a: size(180, 320) };
    // The second placeTurned is needed because a changed item is not restored but waits for its
    // size again.
    const turned = applyCommands(sceneOfOne({ x: 540, y: 960 }), [
      turn(true),
      { do: "placeTurned", sizes },
      place("a", change),
      turn(false),
      { do: "placeTurned", sizes },
    ]);
    expect(seen(turned, sizes.a)).toEqual(upright);
  },
);
