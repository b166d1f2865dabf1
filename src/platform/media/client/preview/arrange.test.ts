import { expect, test } from "vitest";

import { TransformAction } from "#common/sceneEditing.ts";
import { arrange } from "#platform/media/client/preview/arrange.ts";
import { readTransform } from "#platform/media/client/preview/transformInfo.ts";
import { boxOf } from "#platform/media/programme/placement.ts";
import {
  Alignment,
  Bounds,
  type Item,
  plainTransform,
  type Transform,
} from "#platform/media/programme/programme.ts";

const sizeOf = () => ({ width: 100, height: 50 });
const stage = { width: 720, height: 1280, sizeOf };

function item(source: string, transform: Partial<Transform>, members?: Item[]): Item {
  const flags = { visible: true, locked: false, selected: false, uneditable: false };
  const alone = { source, transform: { ...plainTransform, ...transform }, ...flags };
  return members ? { ...alone, members } : alone;
}

/** Where a host sees the item after the change. */
function seen(before: Item, changes: ReturnType<typeof arrange>): object | undefined {
  const after = (part: Item): Item => ({
    ...part,
    transform: {
      ...part.transform,
      ...changes.find((change) => change.source === part.source)?.transform,
    },
    ...(part.members && { members: part.members.map(after) }),
  });
  const box = boxOf(after(before), sizeOf);
  return (
    box && Object.fromEntries(Object.entries(box).map(([name, value]) => [name, Math.round(value)]))
  );
}

const { ROTATE_90CW, FIT_SCREEN, STRETCH_SCREEN, CENTER_SCREEN, VERTICAL_CENTER, FLIP_HORIZONTAL } =
  TransformAction;
const pair = () => [item("a", { x: 100, y: 100 }), item("b", { x: 300, y: 100 })];

test.each<[string, TransformAction, Item, number[]]>([
  ["turns around its middle", ROTATE_90CW, item("a", { x: 100, y: 100 }), [125, 75, 50, 100]],
  ["fits the screen", FIT_SCREEN, item("a", { x: 9, rotation: 30 }), [0, 460, 720, 360]],
  ["fills the screen", STRETCH_SCREEN, item("a", { x: 9 }), [0, 0, 720, 1280]],
  ["goes to the middle", CENTER_SCREEN, item("a", { x: 9 }), [310, 615, 100, 50]],
  ["goes to the middle of the height", VERTICAL_CENTER, item("a", { x: 9 }), [9, 615, 100, 50]],
  ["is mirrored in place", FLIP_HORIZONTAL, item("a", { x: 9 }), [9, 0, 100, 50]],
  ["as a group turns whole", ROTATE_90CW, item("g", {}, pair()), [225, -25, 50, 300]],
  ["as a group fits the screen", FIT_SCREEN, item("g", {}, pair()), [0, 580, 720, 120]],
  ["as a group is mirrored in place", FLIP_HORIZONTAL, item("g", {}, pair()), [100, 100, 300, 50]],
])("an item %s", (_, action, before, [x, y, width, height]) => {
  expect(seen(before, arrange(before, action, stage))).toEqual({ x, y, width, height });
});

test("mirroring a group changes its members' places", () => {
  const changes = arrange(item("g", {}, pair()), FLIP_HORIZONTAL, stage);
  expect(changes.map(({ transform }) => transform)).toMatchObject([
    { x: 300, scaleX: -1 },
    { x: 100, scaleX: -1 },
  ]);
});

const flat = {
  位置: { x: 200, y: 100 },
  大小: { width: 100, height: 50 },
  边框大小: { width: 0, height: 0 },
  裁剪: { 左: 0, 右: 0, 上: 0, 下: 0 },
  旋转: 0,
  对齐点: 0,
  边框类型: 0,
  边框内对齐方式: 4,
};
const placed = item("a", { x: 200, y: 100 });

test.each<[string, Item, object, Partial<Transform>]>([
  ["nothing new", placed, flat, placed.transform],
  ["a size", placed, { ...flat, 大小: { width: 50, height: 50 } }, { scaleX: 0.5, scaleY: 1 }],
  ["a size below 0", placed, { 大小: { width: -100 } }, { scaleX: -1, scaleY: 1 }],
  [
    "a new alignment point alone: the picture stays",
    placed,
    { ...flat, 对齐点: Alignment.CENTER },
    { x: 250, y: 125, alignment: Alignment.CENTER },
  ],
  [
    "an alignment point and a place of its own",
    item("a", {}),
    { ...flat, 对齐点: Alignment.CENTER },
    { x: 200, y: 100, alignment: Alignment.CENTER },
  ],
  [
    "a crop: the scale stays",
    placed,
    { ...flat, 裁剪: { 左: 20, 右: 0, 上: 0, 下: 0 } },
    { scaleX: 1, crop: { left: 20, right: 0, top: 0, bottom: 0 } },
  ],
  [
    "bounds without a size",
    placed,
    { ...flat, 边框类型: Bounds.INSIDE },
    { bounds: Bounds.INSIDE, boundsWidth: 100, boundsHeight: 50 },
  ],
  ["a plain scale", placed, { scale: { x: 2, y: "3" } }, { scaleX: 2, scaleY: 3, x: 200 }],
  ["what is no number", placed, { 位置: "here", 旋转: null, 边框类型: 99 }, placed.transform],
])("typed values: %s", (_, before, values, transform) => {
  expect(readTransform(before, { ...values }, stage)).toMatchObject([{ source: "a", transform }]);
});
