import { expect, test } from "vitest";

import { circleIn, MattingStage } from "#pages/mattingEdit/mattingStage.ts";
import { MatteRegionShape } from "#renderer/base/tables/material.ts";
import type { UnmaskRegion } from "#windows/messages/green.ts";

test.each([
  ["down to the left", { x: 100, y: 100 }, { x: 60, y: 180 }, { x: 80, y: 120, radius: 20 }],
  ["up to the right", { x: 10, y: 90 }, { x: 50, y: 30 }, { x: 30, y: 70, radius: 20 }],
])("a circle that is drawn %s lies there", (_, from, to, circle) =>
  expect(circleIn(from, to)).toEqual(circle),
);

test("what is drawn is told in the picture's pixels, a mere click tells nothing, a key removes it", async () => {
  const container = document.body.appendChild(document.createElement("div"));
  Object.assign(container.style, { position: "fixed", inset: "0 auto auto 0" });
  const told: (readonly UnmaskRegion[])[] = [];
  const stage = new MattingStage({
    container,
    width: 213,
    height: 120,
    onChange: (regions) => told.push(regions),
  });
  const canvas = container.querySelector("canvas")!;
  const point = (type: string, x: number, y: number) =>
    canvas.dispatchEvent(
      new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, pointerId: 1, button: 0 }),
    );
  const drag = (from: readonly [number, number], to: readonly [number, number]) => {
    point("pointerdown", ...from);
    point("pointermove", ...to);
    point("pointerup", ...to);
  };
  drag([50, 30], [10, 10]);
  const rectangle = {
    pos_x: 10,
    pos_y: 10,
    width: 40,
    height: 20,
    shape: MatteRegionShape.RECTANGLE,
  };
  expect(told).toEqual([[rectangle]]);
  drag([100, 100], [100, 100]);
  expect(told).toHaveLength(1);

  await new Promise(requestAnimationFrame); // only what is painted can be pressed
  point("pointerdown", 20, 20);
  point("pointerup", 20, 20);
  dispatchEvent(new KeyboardEvent("keydown", { key: "Delete" }));
  expect(told.at(-1)).toEqual([]);
  stage.destroy();
});
