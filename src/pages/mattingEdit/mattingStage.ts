import Konva from "konva";

import { MatteRegionShape } from "#renderer/base/tables/material.ts";
import type { UnmaskRegion } from "#windows/messages/green.ts";

type Shape = Konva.Shape;
interface Point {
  readonly x: number;
  readonly y: number;
}

/** Regions are holes in a shade over the picture. */
const hole = {
  fill: "black",
  globalCompositeOperation: "destination-out",
  draggable: true,
} as const;
const HANDLE = 8;
const ANCHORS = {
  // at the corner that is left out stands the button that removes it
  [MatteRegionShape.RECTANGLE]: [
    "top-left",
    "bottom-left",
    "bottom-right",
    "top-center",
    "bottom-center",
    "middle-left",
    "middle-right",
  ],
  [MatteRegionShape.CIRCLE]: ["top-left", "bottom-left", "bottom-right"],
};

/** Where the host draws, chooses, moves and removes regions over a picture. */
export class MattingStage {
  /** What the next drag draws. */
  tool: MatteRegionShape = MatteRegionShape.RECTANGLE;
  readonly #stage: Konva.Stage;
  readonly #layer = new Konva.Layer();
  readonly #tools = new Konva.Layer();
  readonly #onChange: (regions: readonly UnmaskRegion[]) => void;
  readonly #shapes = new Set<Shape>();
  readonly #end = new AbortController();
  #drawing: { readonly shape: Shape; readonly from: Point } | undefined;
  #chosen: Shape | undefined;

  constructor(options: {
    container: HTMLDivElement;
    width: number;
    height: number;
    onChange(regions: readonly UnmaskRegion[]): void;
  }) {
    const { container, width, height, onChange } = options;
    this.#onChange = onChange;
    this.#stage = new Konva.Stage({ container, width, height });
    this.#stage.add(this.#layer, this.#tools);
    this.#layer.add(new Konva.Rect({ width, height, fill: "#00000080" }));
    this.#stage.on("pointerdown", () => this.#press());
    const { signal } = this.#end;
    addEventListener("pointermove", (event) => this.#move(event), { signal });
    addEventListener("pointerup", () => this.#release(), { signal });
    addEventListener("keydown", ({ key }) => this.#key(key), { signal });
  }

  /** In the pixels of the picture. */
  get regions(): readonly UnmaskRegion[] {
    return [...this.#shapes].map(regionOf);
  }

  /** Nobody is told: they come from outside. */
  show(regions: readonly UnmaskRegion[]): void {
    this.#clear();
    for (const { shape, pos_x: x, pos_y: y, width = 0, height = 0, radius = 0 } of regions) {
      if (shape === MatteRegionShape.RECTANGLE)
        this.#add(new Konva.Rect({ ...hole, x, y, width, height }));
      if (shape === MatteRegionShape.CIRCLE) this.#add(new Konva.Circle({ ...hole, x, y, radius }));
    }
  }

  #clear(): void {
    this.#choose(undefined);
    for (const shape of this.#shapes) shape.destroy();
    this.#shapes.clear();
  }

  destroy(): void {
    this.#end.abort();
    this.#stage.destroy();
  }

  #tell(): void {
    this.#onChange(this.regions);
  }

  #add(shape: Shape): void {
    this.#shapes.add(shape);
    this.#layer.add(shape);
    shape.on("pointerdown", (event) => {
      event.cancelBubble = true; // it draws nothing new
      this.#choose(shape);
    });
    shape.on("dragmove transform", () => this.#placeButton());
    shape.on("dragend transformend", () => this.#tell());
  }

  #choose(shape: Shape | undefined): void {
    this.#tools.destroyChildren();
    this.#chosen = shape;
    if (!shape) return;
    const isCircle = shape instanceof Konva.Circle;
    this.#tools.add(
      new Konva.Transformer({
        nodes: [shape],
        rotateEnabled: false,
        anchorSize: HANDLE,
        keepRatio: isCircle,
        enabledAnchors: ANCHORS[isCircle ? MatteRegionShape.CIRCLE : MatteRegionShape.RECTANGLE],
      }).on("pointerdown", (event) => {
        event.cancelBubble = true;
      }),
      removeButton(() => this.#remove()),
    );
    this.#placeButton();
  }

  #placeButton(): void {
    const box = this.#chosen?.getClientRect({ skipStroke: true });
    if (box) this.#tools.findOne(".remove")?.position({ x: box.x + box.width, y: box.y });
  }

  #remove(): void {
    if (!this.#chosen) return;
    this.#shapes.delete(this.#chosen);
    this.#chosen.destroy();
    this.#choose(undefined);
    this.#tell();
  }

  #press(): void {
    this.#choose(undefined);
    const from = this.#stage.getPointerPosition();
    if (!from || this.#drawing) return;
    const place = { ...hole, x: from.x, y: from.y };
    const shape =
      this.tool === MatteRegionShape.CIRCLE ? new Konva.Circle(place) : new Konva.Rect(place);
    this.#layer.add(shape);
    this.#drawing = { shape, from };
  }

  #move(event: PointerEvent): void {
    if (!this.#drawing) return;
    this.#stage.setPointersPositions(event);
    const to = this.#stage.getPointerPosition();
    if (!to) return;
    const { shape, from } = this.#drawing;
    shape.setAttrs(shape instanceof Konva.Circle ? circleIn(from, to) : spanOf(from, to));
  }

  #release(): void {
    const { shape } = this.#drawing ?? {};
    this.#drawing = undefined;
    if (!shape) return;
    if (shape.width() === 0 || shape.height() === 0) {
      shape.destroy(); // a mere click
      return;
    }
    this.#add(shape);
    this.#tell();
  }

  #key(key: string): void {
    if (key === "Backspace" || key === "Delete") this.#remove();
  }
}

const spanOf = (from: Point, to: Point) => ({ width: to.x - from.x, height: to.y - from.y });

/** As large as the shorter way of the drag, on the side to which it went. */
export function circleIn(from: Point, to: Point): Point & { readonly radius: number } {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const radius = Math.min(Math.abs(dx), Math.abs(dy)) / 2;
  return { radius, x: from.x + Math.sign(dx) * radius, y: from.y + Math.sign(dy) * radius };
}

function regionOf(shape: Shape): UnmaskRegion {
  const [x, y] = [shape.x(), shape.y()];
  if (shape instanceof Konva.Circle)
    return {
      pos_x: x,
      pos_y: y,
      radius: shape.radius() * shape.scaleX(),
      shape: MatteRegionShape.CIRCLE,
    };
  const [width, height] = [shape.width() * shape.scaleX(), shape.height() * shape.scaleY()];
  return {
    pos_x: Math.min(x, x + width),
    pos_y: Math.min(y, y + height),
    width: Math.abs(width),
    height: Math.abs(height),
    shape: MatteRegionShape.RECTANGLE,
  };
}

function removeButton(onPress: () => void): Konva.Group {
  const button = new Konva.Group({ name: "remove" });
  const line = { stroke: "white", strokeWidth: 2, lineCap: "round" } as const;
  button.add(
    new Konva.Circle({ radius: 10, fill: "#3e3b39" }),
    new Konva.Line({ ...line, points: [-4, -4, 4, 4] }),
    new Konva.Line({ ...line, points: [-4, 4, 4, -4] }),
  );
  return button.on("pointerdown", (event) => {
    event.cancelBubble = true;
    onPress();
  });
}
