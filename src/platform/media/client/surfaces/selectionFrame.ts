/*
 * Rebuilds the marks around a stage's selected items from nothing on each call and keeps no state
 * between calls. Geometry is worked out in the stage's own units, then one mapping, made from the
 * size the SVG has at that moment, turns it into page coordinates. Outline, handles and spacing
 * lines share that mapping, so they stay in line with each other.
 */
import { handlesOf } from "#platform/media/client/preview/handles.ts";
import {
  canBeSized,
  frameOf,
  selectedItems,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import { fitted, boxOf, type Point, turned } from "#platform/media/programme/placement.ts";
import type { Item } from "#platform/media/programme/programme.ts";

const SVG = "http://www.w3.org/2000/svg";
const COLOUR = "var(--accent)";
const HANDLE_RADIUS = 4;

/**
 * Draws what the host sees around selected items: frame, handles and, if wanted, how far they are from
 * the picture's edges. It lies over the preview only; nothing of it is in the programme.
 */
export function drawSelection(svg: SVGSVGElement, stage: Stage, withSpacing: boolean): void {
  const { width, height } = svg.getBoundingClientRect();
  // Stage units become page pixels by scaling first and then shifting: with x 10 and scale 0.5, a
  // point at 100 lands at 60.
  const { x, y, scale } = fitted(stage, { x: 0, y: 0, width, height });
  const onPage = (point: Point) => ({ x: x + point.x * scale, y: y + point.y * scale });
  const selected = selectedItems(stage).filter((item) => item.visible);
  const marks = selected.flatMap((item) => {
    const frame = frameOf(item, stage);
    if (!frame) return [];
    const { box, rotation, pivot } = frame;
    // The corners run round the box in order, or the polygon would cross itself. They are turned
    // before they are mapped, because the pivot is in stage units too.
    const corners = [
      [box.x, box.y],
      [box.x + box.width, box.y],
      [box.x + box.width, box.y + box.height],
      [box.x, box.y + box.height],
    ].map(([cornerX = 0, cornerY = 0]) =>
      onPage(turned({ x: cornerX, y: cornerY }, rotation, pivot)),
    );
    const points = corners.map((corner) => `${corner.x},${corner.y}`).join(" ");
    const outline = element("polygon", { points, fill: "none", stroke: COLOUR });
    // Hidden items were filtered out before, so one visible item among hidden selected ones still
    // gets its handles.
    if (selected.length > 1 || !canBeSized(item)) return [outline];
    const handles = handlesOf(frame, stage.reach).map(({ at }) => {
      const { x: cx, y: cy } = onPage(at);
      return element("circle", { cx, cy, r: HANDLE_RADIUS, fill: "var(--text)" });
    });
    return [outline, ...handles, ...(withSpacing ? spacing(item, stage, onPage) : [])];
  });
  svg.replaceChildren(...marks);
}

/** A line to each edge of the picture, with its length. */
function spacing(item: Item, stage: Stage, onPage: (point: Point) => Point): SVGElement[] {
  const box = boxOf(item, stage.sizeOf);
  if (!box) return [];
  const [middle, centre] = [box.x + box.width / 2, box.y + box.height / 2];
  const lines: [from: Point, to: Point][] = [
    [
      { x: 0, y: centre },
      { x: box.x, y: centre },
    ],
    [
      { x: box.x + box.width, y: centre },
      { x: stage.width, y: centre },
    ],
    [
      { x: middle, y: 0 },
      { x: middle, y: box.y },
    ],
    [
      { x: middle, y: box.y + box.height },
      { x: middle, y: stage.height },
    ],
  ];
  return lines.flatMap(([from, to]) => {
    // Each line runs level or upright, so one of the two differences is zero and the sum is the
    // length. It is negative where the box sticks out: a right edge at 2000 on a stage 1920 wide
    // gives -80, and no line is drawn.
    const length = Math.round(to.x - from.x + to.y - from.y);
    if (length <= 0) return [];
    const [start, end] = [onPage(from), onPage(to)];
    const label = element("text", {
      x: (start.x + end.x) / 2 + 4,
      y: (start.y + end.y) / 2 - 4,
      fill: COLOUR,
      "font-size": 11,
    });
    label.textContent = `${length} px`;
    const line = { x1: start.x, y1: start.y, x2: end.x, y2: end.y, stroke: COLOUR };
    return [element("line", { ...line, "stroke-dasharray": "4 3" }), label];
  });
}

function element(name: string, attributes: Record<string, string | number>): SVGElement {
  const made = document.createElementNS(SVG, name);
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, String(value));
  return made;
}
