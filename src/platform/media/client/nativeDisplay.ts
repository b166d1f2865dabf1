import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { NudgeDirection, RightPressTarget, TransformAction } from "#common/sceneEditing.ts";
import { RenderMode } from "#common/stream.ts";
import { intoPicture } from "#platform/media/client/fit.ts";
import { endMeters, setMeters } from "#platform/media/client/meters.ts";
import {
  type Connection,
  NativeObject,
  type Outcome,
  settingsIn,
} from "#platform/media/client/nativeObject.ts";
import { NativeScene } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import { arrange } from "#platform/media/client/preview/arrange.ts";
import {
  type MenuEntry,
  sceneMenu,
  sourceMenu,
} from "#platform/media/client/preview/contextMenu.ts";
import {
  type Drag,
  dragTo,
  goneOn,
  itemsNow,
  nudge,
  pressAt,
} from "#platform/media/client/preview/drag.ts";
import { fitFirstPicture } from "#platform/media/client/preview/fitFirstPicture.ts";
import {
  type Change,
  itemAt,
  selectedAt,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import { editedScene, stageOf } from "#platform/media/client/preview/stageOf.ts";
import { describeTransform, readTransform } from "#platform/media/client/preview/transformInfo.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import { boxOf, type Point } from "#platform/media/programme/placement.ts";
import {
  type Display,
  type DragLimit,
  type Item,
  itemOf,
  itemsOf,
  outputScene,
  type Scene,
  sceneOf,
  type Uuid,
} from "#platform/media/programme/programme.ts";

/** Values that the programme keeps for the preview. */
export const SPACING_GUIDES = "spacing-guides";

const steps: Readonly<Record<NudgeDirection, Point>> = {
  [NudgeDirection.MOVE_UP]: { x: 0, y: -1 },
  [NudgeDirection.MOVE_DOWN]: { x: 0, y: 1 },
  [NudgeDirection.MOVE_LEFT]: { x: -1, y: 0 },
  [NudgeDirection.MOVE_RIGHT]: { x: 1, y: 0 },
};

interface DisplayOptions {
  readonly window: number;
  readonly mode: RenderMode;
  readonly dpi: number;
  /** What a projection shows. */
  readonly shown?: NativeScene | NativeSource | undefined;
  readonly width?: number | undefined;
  readonly height?: number | undefined;
}

const showing = (shown: NativeScene | NativeSource): Pick<Display, "scene" | "source"> =>
  shown instanceof NativeScene ? { scene: shown.uuid } : { source: shown.uuid };

/**
 * A live picture in a window, and for the preview what the mouse does in it. Points are device pixels
 * of the surface.
 */
export class NativeDisplay extends NativeObject {
  #drag: Drag | undefined;
  /** What is dragged, as the last step left it. */
  #left: readonly Item[] = [];
  /** The item that a click without a drag selects. */
  #clicked: Uuid | undefined;
  #keys = { crop: false, freeAspect: false, noSnapping: false };

  static create(connection: Connection, options: DisplayOptions): NativeDisplay {
    const { window, mode, dpi, shown, width = 0, height = 0 } = options;
    const uuid = crypto.randomUUID();
    const display: Display = {
      uuid,
      maker: connection.mirror.document,
      window,
      mode,
      ...(shown && showing(shown)),
      x: 0,
      y: 0,
      width,
      height,
      dpi,
      visible: true,
      background: [0, 0, 0],
    };
    connection.mirror.apply({ do: "createDisplay", display });
    return new NativeDisplay(connection, uuid);
  }

  /**
   * Takes over a display that an earlier page left, perhaps in a window that has gone. Without `shown` it goes
   * on with what that page had in it.
   */
  static takeOver(
    connection: Connection,
    uuid: Uuid,
    { window, shown }: Pick<DisplayOptions, "window" | "shown">,
  ): NativeDisplay {
    const { mirror } = connection;
    const change = { maker: mirror.document, window, ...(shown && showing(shown)) };
    mirror.apply({ do: "setDisplay", display: uuid, change });
    return new NativeDisplay(connection, uuid);
  }

  get #display(): Display | undefined {
    return this.programme.displays[this.uuid];
  }

  #set(change: Partial<Omit<Display, "uuid">>): boolean {
    return this.mirror.apply({ do: "setDisplay", display: this.uuid, change });
  }

  Position(x: number, y: number): boolean {
    return this.#set({ x, y });
  }

  Resize(width: number, height: number): boolean {
    this.#left = []; // the pointer rests, and is elsewhere in the picture: a drag begins anew from there
    return this.#set({ width, height });
  }

  Show(shown: NativeScene | NativeSource): void {
    this.#set(showing(shown));
  }

  SetDisplayDpi(dpi: number): void {
    if (dpi !== this.#display?.dpi) this.#set({ dpi });
  }

  SetVisible(visible: boolean): void {
    this.#set({ visible });
  }

  SetBackgroundColor(red: number, green: number, blue: number): void {
    this.#set({ background: [red, green, blue] });
  }

  Destory(): void {
    this.mirror.apply({ do: "removeDisplay", display: this.uuid });
  }

  get #scene(): Scene | undefined {
    return editedScene(this.mirror.state, this.#display);
  }

  get #stage(): Stage | undefined {
    return stageOf(this.mirror.state, this.#display);
  }

  #pointIn(x: number, y: number, stage: Stage): Point {
    const { width = 0, height = 0, dpi = 1 } = this.#display ?? {};
    return intoPicture({ x: x / dpi, y: y / dpi }, stage, { x: 0, y: 0, width, height });
  }

  CropItemSwitch(on: boolean): void {
    this.#keys = { ...this.#keys, crop: on };
  }

  ClampAspectSwitch(on: boolean): void {
    this.#keys = { ...this.#keys, freeAspect: on };
  }

  AdsorbSelectSwitch(on: boolean): void {
    this.#keys = { ...this.#keys, noSnapping: on };
  }

  MouseLeftPress(x: number, y: number): void {
    const stage = this.#stage;
    if (!stage) return;
    const point = this.#pointIn(x, y, stage);
    const { selection, drag } = pressAt(point, stage);
    this.#drag = drag;
    this.#left = drag?.items ?? [];
    this.#clicked = drag && !drag.handle ? itemAt(point, stage)?.source : undefined;
    this.#select(selection);
  }

  MouseMove(x: number, y: number): void {
    const stage = this.#stage;
    if (!stage || !this.#drag) return;
    this.#clicked = undefined;
    const point = this.#pointIn(x, y, stage);
    const drag = goneOn(this.#drag, this.#left, point, stage);
    if (!drag) return;
    this.#drag = drag;
    this.#change(dragTo(drag, point, this.#keys, stage));
    this.#left = itemsNow(drag.items, this.#scene ?? stage);
  }

  /** A click on a covered selection, without a drag, selects what covers it. */
  MouseRelease(_x?: number, _y?: number): void {
    if (this.#clicked !== undefined) this.#select([this.#clicked]);
    this.#drag = undefined;
    this.#clicked = undefined;
  }

  /**
   * The menu of what lies under the pointer, which is selected by it. A press outside the surface
   * asks for the menu of the source that it names.
   */
  MouseRightPress(x: number, y: number, target: RightPressTarget, uuid?: Uuid) {
    const stage = this.#stage;
    const scene = this.#scene;
    if (!stage || !scene) return { ret: false, menuInfo: "[]" };
    const { width = 0, height = 0, dpi = 1 } = this.#display ?? {};
    const isInside = x >= 0 && y >= 0 && x < width * dpi && y < height * dpi;
    const point = this.#pointIn(x, y, stage);
    const named = target === RightPressTarget.SOURCE_RIGHT_PRESS ? uuid : undefined;
    const item = isInside
      ? (selectedAt(point, stage) ?? itemAt(point, stage))
      : itemOf(scene, named ?? "");
    if (isInside && !item?.selected) this.#select(item ? [item.source] : []);
    const entries: MenuEntry[] = item
      ? sourceMenu(this.programme, scene, item)
      : sceneMenu(this.programme.values[SPACING_GUIDES] === "true");
    return { ret: true, menuInfo: JSON.stringify(entries) };
  }

  NudgeSelectSource(pixels: number, direction: NudgeDirection): void {
    const step = steps[direction];
    const stage = this.#stage;
    if (stage) this.#change(nudge({ x: step.x * pixels, y: step.y * pixels }, stage));
  }

  /** A layer stands in its own scene, whichever one is edited. */
  #sceneOf(source: NativeSource): Scene | undefined {
    const own = sceneOf(this.programme, source.scene ?? "");
    return itemOf(own, source.uuid) ? own : this.#scene;
  }

  GetTransformInfo(source: NativeSource, _group?: NativeSource | null, onAir = false) {
    const scene = onAir ? outputScene(this.programme) : this.#sceneOf(source);
    const [stage, item] = [this.#stage, itemOf(scene, source.uuid)];
    return { info: stage && item ? JSON.stringify(describeTransform(item, stage)) : "" };
  }

  /** (source, values), or (values, source, group): a member of a group is placed like any other. */
  SetTransformInfo(
    first: NativeSource | string,
    second: NativeSource | string,
    _group?: NativeSource,
  ): Outcome {
    const [source, json] = typeof first === "string" ? [second, first] : [first, second];
    const stage = this.#stage;
    if (typeof source === "string" || typeof json !== "string" || !stage) return { ret: false };
    const scene = this.#sceneOf(source);
    const item = itemOf(scene, source.uuid);
    if (!item) return { ret: false };
    const values = settingsIn(json);
    // only a size means nothing before the first picture
    if (stage.sizeOf(source.uuid).width > 0 || item.members || !("大小" in values)) {
      return { ret: this.#change(readTransform(item, values, stage), scene) };
    }
    const end = this.mirror.onChange(({ running, programme }) => {
      const isGone = !programme.sources[source.uuid];
      if (isGone || running.sources[source.uuid]?.width) {
        end();
        if (!isGone) queueMicrotask(() => this.SetTransformInfo(source, json));
      }
    });
    return { ret: true };
  }

  SetTransformType(source: NativeSource, action: TransformAction): void {
    const scene = this.#sceneOf(source);
    const [stage, item] = [this.#stage, itemOf(scene, source.uuid)];
    if (!stage || !item) return;
    if (action === TransformAction.COPY_TRANSFORM) this.connection.copiedTransform = item.transform;
    this.#change(arrange(item, action, stage, this.connection.copiedTransform), scene);
    const isUnseen = !item.members && stage.sizeOf(source.uuid).width === 0;
    if (action === TransformAction.FIT_SCREEN && isUnseen && scene)
      fitFirstPicture(this.mirror, scene.uuid, source.uuid);
  }

  SetDragRestrictInfo(source: NativeSource, json: string): void {
    const scene = this.#scene;
    if (!scene) return;
    const { editor_area: area, scale_control: scale } = settingsIn(json) as {
      editor_area?: NonNullable<DragLimit["area"]>;
      scale_control?: { bProhibitScale?: boolean };
    };
    const limit = { scalable: scale?.bProhibitScale !== true, ...(area && { area }) };
    this.mirror.apply({ do: "setDragLimit", scene: scene.uuid, source: source.uuid, limit });
  }

  /** Whether one layer above it hides it whole. */
  IsCoveredInScene(source: NativeSource, onAir = false): boolean {
    const scene = onAir ? outputScene(this.programme) : this.#scene;
    const [stage, item] = [this.#stage, itemOf(scene, source.uuid)];
    const box = stage && item && boxOf(item, stage.sizeOf);
    if (!scene || !box) return false;
    const layers = itemsOf(scene).filter((other) => !other.members);
    const above = layers.slice(
      0,
      layers.findIndex((other) => other.source === source.uuid),
    );
    return above.some((other) => {
      const isSeen = other.visible && !stage.isCleared(other.source);
      const cover = isSeen ? boxOf(other, stage.sizeOf) : undefined;
      return (
        cover !== undefined &&
        cover.x <= box.x &&
        cover.y <= box.y &&
        cover.x + cover.width >= box.x + box.width &&
        cover.y + cover.height >= box.y + box.height
      );
    });
  }

  /** A file that the caller deletes. */
  GetScreenshot(width: number, height: number): { image_path: string } {
    const { mode, scene, source } = this.#display ?? {};
    const shown =
      mode === RenderMode.OUTPUT_RENDERING
        ? {}
        : source === undefined
          ? { scene: scene ?? this.programme.currentScene }
          : { source };
    return { image_path: this.mirror.ask("snapshot", { ...shown, width, height }) };
  }

  /** Level meters or strip icons, in rectangles that count from this display's corner. */
  NativeRenderStart(kind: number, areas: string, dpi: number): void {
    const display = this.#display;
    if (display) setMeters(this.mirror, { window: display.window, kind, dpi }, areas, display);
  }

  NativeRenderUpdate(kind: number, areas: string, dpi: number): void {
    this.NativeRenderStart(kind, areas, dpi);
  }

  NativeRenderEnd(kind: number): void {
    const { window } = this.#display ?? {};
    if (window !== undefined) endMeters(this.mirror, { window, kind });
  }

  SetSourceTransformCallback(_: unknown, key: string): void {
    const { callbacks } = this.connection;
    callbacks.register(NativeCallbackType.SOURCE_TRANSFORM, this.uuid, key);
  }

  SetNativeRenderDegradeCallback(_: unknown, key: string): void {
    const { callbacks } = this.connection;
    callbacks.register(NativeCallbackType.NATIVE_RENDER_DEGRADE, this.uuid, key);
  }

  #select(selection: readonly Uuid[]): void {
    const scene = this.#scene;
    if (!scene) return;
    const wrong = itemsOf(scene).filter(
      (item: Item) => item.selected !== selection.includes(item.source),
    );
    this.#send(
      wrong.map(({ source, selected }) => ({
        do: "setFlags",
        scene: scene.uuid,
        source,
        flags: { selected: !selected },
      })),
    );
  }

  #change(changes: readonly Change[], scene = this.#scene): boolean {
    if (!scene) return false;
    return this.#send(
      changes.map((change) => ({ do: "setTransform", scene: scene.uuid, ...change })),
    );
  }

  #send(commands: readonly Command[]): boolean {
    return commands.length === 0 || this.mirror.apply(...commands);
  }
}
