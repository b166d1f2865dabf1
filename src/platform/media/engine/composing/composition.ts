/*
 * Draws a scene's visible layers into one picture that is kept for the composition's whole life. A
 * call first gathers each source's texture and returns early if scene, taps and texture versions
 * are as before. Otherwise it clears the picture and draws from the bottom layer up, laying a kept
 * scaled copy where a layer has not changed. The copies belong to the layer records, which pass
 * from one drawing to the next, and are freed once they are no longer used.
 */
import {
  type Area,
  areaOf,
  drawScaled,
  drawTurned,
  isUpright,
  lay,
  type Taps,
} from "#platform/media/engine/pixels/drawing.ts";
import {
  clear,
  freePicture,
  newPicture,
  type Picture,
} from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import {
  type Box,
  type Placement,
  placementOf,
  type Size,
} from "#platform/media/programme/placement.ts";
import type { Item, Scene, Transform, Uuid } from "#platform/media/programme/programme.ts";

export interface Shown {
  /** What a source shows now; nothing while it has no picture. */
  readonly textureOf: (source: Uuid) => Texture | undefined;
  readonly tapsOf: (source: Uuid) => Taps;
}

interface Layer {
  readonly transform: Transform;
  readonly taps: Taps;
  readonly version: number;
  /** Absent for a layer that changed each time: it is drawn without being kept. */
  drawn?: { picture: Picture; area: Area };
}

/** One scene as a picture of a fixed size. Layers that stand still are scaled once and then only laid. */
export class Composition {
  readonly texture = new Texture();
  /** Milliseconds that each source took in the last picture that was drawn. */
  readonly costs = new Map<Uuid, number>();
  readonly #picture: Picture;
  #layers = new Map<Uuid, Layer>();
  #scene: Scene | undefined;
  #versions: number[] = [];
  #taps = "";

  constructor({ width, height }: Size) {
    this.#picture = this.texture.prepare(width, height);
  }

  /** `base` is the size in which the scene's placements count. */
  compose(scene: Scene | undefined, base: Size, { textureOf, tapsOf }: Shown): void {
    this.costs.clear();
    const shown = shownItems(scene?.items ?? []).flatMap(({ source, transform }) => {
      const begin = performance.now();
      const texture = textureOf(source);
      this.costs.set(source, performance.now() - begin);
      // A source without a picture drops out here; any copy kept for it is then freed with the
      // leftovers below.
      if (!texture?.picture || texture.width === 0) return [];
      return [{ source, transform, texture, taps: tapsOf(source) }];
    });
    const versions = shown.map(({ texture }) => texture.version);
    const taps = shown.map((layer) => layer.taps).join("");
    // Scenes are compared by identity, so an edit must arrive as a new scene object to be drawn.
    if (scene === this.#scene && taps === this.#taps && isEqual(versions, this.#versions)) return;
    this.#scene = scene;
    this.#taps = taps;
    this.#versions = versions;
    clear(this.#picture);
    const old = this.#layers;
    this.#layers = new Map();
    // The list has the top layer first, so it is walked backwards for upper layers to cover lower
    // ones.
    for (const { source, ...layer } of shown.toReversed()) {
      const before = old.get(source);
      // What is taken out here passes to the new record; what remains in the old map after the
      // loop has no layer any more and is freed.
      old.delete(source);
      const begin = performance.now();
      this.#layers.set(source, this.#draw(layer, base, before));
      this.costs.set(source, (this.costs.get(source) ?? 0) + performance.now() - begin);
    }
    for (const { drawn } of old.values()) freePicture(drawn?.picture);
    this.texture.touch(this.#picture.width, this.#picture.height);
  }

  #draw(
    { texture, transform, taps }: { texture: Texture } & Pick<Layer, "transform" | "taps">,
    base: Size,
    before: Layer | undefined,
  ): Layer {
    const { version } = texture;
    const isStill =
      before?.version === version && before.transform === transform && before.taps === taps;
    if (isStill && before.drawn) {
      lay(this.#picture, before.drawn.picture, before.drawn.area);
      return before;
    }
    const layer: Layer = { transform, version, taps };
    const plan = planOf(texture, transform, this.#picture.width / base.width, taps);
    // A changed opaque, upright layer is scaled straight into the target, without a copy. If it is
    // unchanged at the next drawing, it is still but has no copy, so one is made below; from the
    // third drawing on that copy is only laid.
    if (plan && isUpright(plan.placement) && !plan.source.alpha && !isStill) {
      drawScaled(this.#picture, plan.source, plan.placement, taps);
    } else if (plan) {
      const area = areaOf(plan.placement, this.#picture);
      if (area) {
        const picture = reusable(before?.drawn, area) ?? newPicture(area.width, area.height, true);
        drawLayer(picture, area, plan, taps);
        lay(this.#picture, picture, area);
        layer.drawn = { picture, area };
      }
    }
    // The old copy is freed unless the new record has taken it over, which happens when the area's
    // size is unchanged.
    if (before?.drawn && before.drawn.picture !== layer.drawn?.picture)
      freePicture(before.drawn.picture);
    return layer;
  }

  free(): void {
    this.texture.free();
    for (const { drawn } of this.#layers.values()) freePicture(drawn?.picture);
    this.#layers.clear();
  }
}

/** Without groups and what is hidden, the top layer first. */
export function shownItems(items: readonly Item[]): Item[] {
  return items.flatMap((item) => {
    // Checked before the members are looked at, so a hidden group hides everything within it.
    if (!item.visible) return [];
    return item.members ? shownItems(item.members) : [item];
  });
}

interface Plan {
  readonly source: Picture;
  /** From the source's pixels to the target's. */
  readonly placement: Placement;
}

/**
 * Chooses how often the source is halved beforehand, and converts the placement to the pixels of
 * that reduced source and of the target. For 1920 source pixels shown 480 wide at scale 0.5,
 * shrink is 1920 / 240 = 8, which gives 3 halvings and a source part 240 wide for 240 target
 * pixels.
 */
function planOf(
  texture: Texture,
  transform: Transform,
  scale: number,
  taps: Taps,
): Plan | undefined {
  const placement = placementOf(transform, texture);
  if (!placement || placement.to.width <= 0 || placement.to.height <= 0) return undefined;
  const [x, y] = [texture.columns / texture.width, texture.rows / texture.height];
  // The axis that shrinks less decides, so that halving does not take the other one below the
  // pixels it needs.
  const shrink = Math.min(
    (placement.from.width * x) / (placement.to.width * scale),
    (placement.from.height * y) / (placement.to.height * scale),
  );
  // Rounded down, the rest being left to the scaling: a shrink of 3 gives one halving and leaves
  // 1.5. Enlarging has a negative logarithm and is held at 0.
  const halvings = taps === 1 ? 0 : Math.max(0, Math.floor(Math.log2(shrink)));
  const source = texture.reduced(halvings);
  if (!source) return undefined;
  const part = 2 ** halvings;
  return {
    source,
    placement: {
      ...placement,
      from: scaled(placement.from, x / part, y / part),
      to: scaled(placement.to, scale, scale),
      pivot: { x: placement.pivot.x * scale, y: placement.pivot.y * scale },
    },
  };
}

function drawLayer(picture: Picture, area: Area, { source, placement }: Plan, taps: Taps): void {
  // The picture may be a reused one that still holds the layer's former look.
  clear(picture);
  if (isUpright(placement)) {
    const { to } = placement;
    // The copy covers only the area, so the target box is moved to count from the area's corner;
    // drawTurned gets the area itself instead.
    const inArea = { ...to, x: to.x - area.x, y: to.y - area.y };
    drawScaled(picture, source, { ...placement, to: inArea }, taps);
  } else {
    drawTurned(picture, area, source, placement);
  }
}

function reusable(drawn: Layer["drawn"], { width, height }: Area): Picture | undefined {
  const picture = drawn?.picture;
  return picture?.width === width && picture.height === height ? picture : undefined;
}

function scaled(box: Box, x: number, y: number): Box {
  return { x: box.x * x, y: box.y * y, width: box.width * x, height: box.height * y };
}

function isEqual(a: readonly number[], b: readonly number[]): boolean {
  return a.length === b.length && a.every((value, index) => value === b[index]);
}
