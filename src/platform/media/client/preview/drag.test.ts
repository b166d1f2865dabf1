import { expect, test } from "vitest";

import { type DragKeys, dragTo, nudge, pressAt } from "#platform/media/client/preview/drag.ts";
import type { Change, Stage } from "#platform/media/client/preview/stage.ts";
import {
  Alignment,
  Bounds,
  type Item,
  plainTransform,
  type Transform,
} from "#platform/media/programme/programme.ts";

const noKeys: DragKeys = { crop: false, freeAspect: false, noSnapping: false };

function item(source: string, transform: Partial<Transform>, more: Partial<Item> = {}): Item {
  const flags = { visible: true, locked: false, selected: false, uneditable: false };
  return { source, transform: { ...plainTransform, ...transform }, ...flags, ...more };
}

/** Turning leaves traces far behind the point. */
function rounded(change: Change | undefined): unknown {
  return JSON.parse(
    JSON.stringify(change, (_, value) =>
      typeof value === "number" ? Math.round(value * 1e6) / 1e6 : value,
    ),
  );
}

/** Every picture is 100 by 50. */
function stageOf(...items: Item[]): Stage {
  return {
    items,
    width: 720,
    height: 1280,
    reach: 10,
    sizeOf: () => ({ width: 100, height: 50 }),
    isCleared: (source) => source === "over",
  };
}

function drag(
  stage: Stage,
  from: readonly [number, number],
  to: readonly [number, number],
  keys: Partial<DragKeys> = {},
): readonly Change[] {
  const press = pressAt({ x: from[0], y: from[1] }, stage);
  if (!press.drag) return [];
  return dragTo(press.drag, { x: to[0], y: to[1] }, { ...noKeys, ...keys }, stage);
}

const box = item("box", { x: 200, y: 200 }, { selected: true });

test.each<[string, readonly Item[], [number, number], string[]]>([
  ["the top item", [item("a", {}), item("b", {})], [50, 20], ["a"]],
  ["what lies under a film that is over", [item("over", {}), item("b", {})], [50, 20], ["b"]],
  [
    "what lies under a hidden one",
    [item("a", {}, { visible: false }), item("b", {})],
    [5, 5],
    ["b"],
  ],
  ["what lies under a locked one", [item("a", {}, { locked: true }), item("b", {})], [5, 5], ["b"]],
  ["nothing beside the pictures", [box], [600, 600], []],
  [
    "what was selected, though another covers it",
    [item("a", { x: 200, y: 200 }), box],
    [250, 220],
    ["box"],
  ],
  [
    "a turned picture where it is seen",
    [item("a", { x: 300, y: 300, rotation: 90 })],
    [270, 380],
    ["a"],
  ],
  ["a group for its member", [item("g", {}, { members: [item("a", {})] })], [5, 5], ["g"]],
  [
    "a member, once its group is being worked in",
    [item("g", {}, { members: [item("a", {}), item("b", { x: 300 }, { selected: true })] })],
    [5, 5],
    ["a"],
  ],
])("a press takes %s", (_, items, [x, y], selection) => {
  expect(pressAt({ x, y }, stageOf(...items)).selection).toEqual(selection);
});

test.each<[string, Item, [number, number], [number, number], Partial<DragKeys>, object]>([
  ["moves", box, [250, 220], [290, 260], {}, { x: 240, y: 240 }],
  ["rests with its left edge on the picture's", box, [250, 220], [57, 260], {}, { x: 0, y: 240 }],
  [
    "does not rest while the key is held",
    box,
    [250, 220],
    [57, 260],
    { noSnapping: true },
    { x: 7, y: 240 },
  ],
  [
    "scales at a corner with its proportions",
    box,
    [300, 250],
    [400, 250],
    {},
    { x: 200, y: 200, scaleX: 2, scaleY: 2 },
  ],
  [
    "scales freely with the key",
    box,
    [300, 250],
    [400, 250],
    { freeAspect: true },
    { scaleX: 2, scaleY: 1 },
  ],
  [
    "keeps the opposite corner",
    box,
    [200, 200],
    [100, 150],
    {},
    { x: 100, y: 150, scaleX: 2, scaleY: 2 },
  ],
  [
    "grows around its middle at a side",
    box,
    [300, 225],
    [400, 225],
    {},
    { x: 200, y: 175, scaleX: 2, scaleY: 2 },
  ],
  [
    "changes its bounds instead of its scale",
    item(
      "box",
      { x: 200, y: 200, bounds: Bounds.INSIDE, boundsWidth: 100, boundsHeight: 100 },
      { selected: true },
    ),
    [300, 300],
    [400, 400],
    {},
    { x: 200, y: 200, boundsWidth: 200, boundsHeight: 200 },
  ],
  [
    "scales in its own directions when turned",
    item("box", { x: 300, y: 300, rotation: 90 }, { selected: true }),
    [275, 400],
    [275, 500],
    { freeAspect: true },
    { x: 300, y: 300, scaleX: 2, scaleY: 1 },
  ],
  [
    "is cut on the left with the key",
    box,
    [200, 225],
    [230, 225],
    { crop: true },
    { x: 230, scaleX: 1, crop: { left: 30, top: 0, right: 0, bottom: 0 } },
  ],
  [
    "is not cut beyond its picture",
    box,
    [200, 225],
    [150, 225],
    { crop: true },
    { x: 200, crop: { left: 0, top: 0, right: 0, bottom: 0 } },
  ],
  [
    "is cut on the side that is seen there when mirrored",
    item("box", { x: 200, y: 200, scaleX: -1 }, { selected: true }),
    [200, 225],
    [230, 225],
    { crop: true },
    { x: 230, scaleX: -1, crop: { left: 0, top: 0, right: 30, bottom: 0 } },
  ],
  ["turns around its middle", box, [250, 170], [305, 225], {}, { x: 275, y: 175, rotation: 90 }],
  [
    "stays in its area",
    item(
      "box",
      { x: 200, y: 200 },
      { dragLimit: { scalable: false, area: { x: 150, y: 150, width: 200, height: 200 } } },
    ),
    [250, 220],
    [600, 10],
    {},
    { x: 250, y: 150 },
  ],
  [
    "is moved by its corner when it may not be scaled",
    item("box", { x: 200, y: 200 }, { selected: true, dragLimit: { scalable: false } }),
    [201, 201],
    [241, 241],
    {},
    { x: 240, y: 240 },
  ],
])("an item %s", (_, dragged, from, to, keys, transform) => {
  const [change] = drag(stageOf(dragged), from, to, keys);
  expect(rounded(change)).toMatchObject({ transform });
});

test("a centred item keeps the corner opposite the handle too", () => {
  const centred = item("box", { x: 250, y: 225, alignment: Alignment.CENTER }, { selected: true });
  const [change] = drag(stageOf(centred), [300, 250], [400, 300], { noSnapping: true });
  expect(change?.transform).toMatchObject({ x: 300, y: 250, scaleX: 2, scaleY: 2 });
});

test("a group moves and scales its members together", () => {
  const members = [item("a", { x: 100, y: 100 }), item("b", { x: 200, y: 150 })];
  const group = item("g", {}, { selected: true, members });
  expect(drag(stageOf(group), [150, 120], [190, 160])).toMatchObject([
    { source: "a", transform: { x: 140, y: 140 } },
    { source: "b", transform: { x: 240, y: 190 } },
  ]);
  expect(drag(stageOf(group), [300, 200], [500, 300])).toMatchObject([
    { source: "a", transform: { x: 100, y: 100, scaleX: 2 } },
    { source: "b", transform: { x: 300, y: 200, scaleX: 2 } },
  ]);
});

test("the arrow keys leave locked items alone", () => {
  const locked = item("locked", {}, { selected: true, locked: true });
  expect(nudge({ x: 0, y: -1 }, stageOf(locked, box))).toEqual([
    { source: "box", transform: { x: 200, y: 199 } },
  ]);
});
