/*
 * Controls one picture that the engine draws into a window, by way of a display bridge. Simple
 * operations are mapped by name to bridge methods, while the class adds those that need state or
 * conversion. That state is `box`, the last position and size asked for: it spares the engine
 * repeated calls and is the origin from which mouse positions are counted. Scenes and sources are
 * handed over as their own bridges, and structured data crosses as JSON text.
 */
import type { RightPressTarget, TransformAction } from "#common/sceneEditing.ts";
import type { RenderMode } from "#common/stream.ts";
import { isSameString } from "#common/text.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import type { TransformInfo } from "#platform/media/client/preview/transformInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { bridgeModel } from "#streaming/sdk/bridge/bridgeModel.ts";
import { DisplayBridge } from "#streaming/sdk/bridge/displayBridge.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

/** In page pixels of the window that shows it. */
export interface DisplayBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Just the two coordinates, so a plain object serves as well as a real mouse event.
 */
type PagePoint = Pick<MouseEvent, "clientX" | "clientY">;
const BACKGROUND = 12;

/**
 * The left names are called on a `Display`, as the constructor does with `setBackgroundColor`; the
 * right ones name the bridge's methods in the bridge's own spelling.
 */
const DisplayOperations = bridgeModel<DisplayBridge>()({
  getUUid: "GetUUID",
  setBackgroundColor: "SetBackgroundColor",
  setDisplayDpi: "SetDisplayDpi",
  setVisible: "SetVisible",
  destroy: "Destory",
  doSnapshot: "GetScreenshot",
  moveSelectedSource: "NudgeSelectSource",
  // held keys: handles crop, proportions are free, edges do not hold
  freeCropSwitch: "CropItemSwitch",
  freeClampAspectSwitch: "ClampAspectSwitch",
  edgeAdsorbSwitch: "AdsorbSelectSwitch",
  onSelectedSourceTransformChanged: "SetSourceTransformCallback",
  onNativeRenderDegradeCallback: "SetNativeRenderDegradeCallback",
  startNativeRender: "NativeRenderStart",
  updateNativeRender: "NativeRenderUpdate",
  endNativeRender: "NativeRenderEnd",
});

/** A live picture in a window: preview, programme, or a projection of a scene or source. */
export class Display extends DisplayOperations {
  readonly bridge: DisplayBridge;
  /** Where it stands; unset until the engine has been told for the first time. */
  box: DisplayBox | undefined;
  readonly windowHandle: unknown;

  constructor(
    windowHandle: unknown,
    mode: RenderMode,
    dpi: number,
    box?: DisplayBox,
    shown?: Scene | Source,
  ) {
    super();
    this.windowHandle = windowHandle;
    this.bridge = new DisplayBridge(windowHandle, mode, dpi, shown?.bridge, box);
    // `this.box` is still unset here, so both calls get past their check for unchanged values and
    // reach the bridge. Were it stored first, both would return true without telling the engine
    // anything.
    if (box) {
      this.setPosition(box.x, box.y);
      this.resize(box.width, box.height);
    }
    this.setBackgroundColor(BACKGROUND, BACKGROUND, BACKGROUND);
    // A copy, because later moves write into `this.box` and would otherwise change the caller's
    // object. Without a box all four values are 0.
    const { x = 0, y = 0, width = 0, height = 0 } = box ?? {};
    this.box = { x, y, width, height };
    this.freeClampAspectSwitch(false);
    this.edgeAdsorbSwitch(false);
    this.freeCropSwitch(false);
  }

  /**
   * An unchanged position returns true without a call to the bridge. Otherwise the new one is
   * stored before the bridge is asked, so `box` holds what was requested, whatever the answer.
   */
  setPosition(x: number, y: number): boolean | undefined {
    if (this.box?.x === x && this.box.y === y) return true;
    if (this.box) Object.assign(this.box, { x, y });
    return this.bridge.Position(x, y);
  }

  /**
   * Works as `setPosition` does, but for the size alone; a change of both takes both calls.
   */
  resize(width: number, height: number): boolean | undefined {
    if (this.box?.width === width && this.box.height === height) return true;
    if (this.box) Object.assign(this.box, { width, height });
    return this.bridge.Resize(width, height);
  }

  /** A projection shows something else from now on. */
  show(shown: Scene | Source): void {
    this.bridge.Show(shown.bridge);
  }

  setSourceTransformType(source: Source, type: TransformAction): void {
    this.bridge.SetTransformType(source.bridge, type);
  }

  getSourceTransformInfo(
    source: Source,
    group?: Source,
    inDirectorMode?: boolean,
  ): TransformInfo | undefined {
    // In director mode `group` is ignored and null takes its place.
    const answer = inDirectorMode
      ? this.bridge.GetTransformInfo(source.bridge, null, inDirectorMode)
      : this.bridge.GetTransformInfo(source.bridge, group?.bridge);
    // The cast checks nothing at run time; callers must expect undefined, as `placeOf` in the
    // layout report does.
    return safeJsonParse(answer?.info) as TransformInfo | undefined;
  }

  isCoveredInScene(source: Source, inDirectorMode = false): boolean | undefined {
    return this.bridge.IsCoveredInScene(source.bridge, inDirectorMode);
  }

  /** `info`: JSON text of plain values under the names of `getSourceTransformInfo`. */
  setSourceTransformInfo(source: Source, info: string, group?: Source) {
    // The order of arguments differs: with a group the JSON text comes first, without one the
    // source does.
    return group
      ? this.bridge.SetTransformInfo(info, source.bridge, group.bridge)
      : this.bridge.SetTransformInfo(source.bridge, info);
  }

  setSourceDragRestrictionInfo(source: Source, info: object): void {
    this.bridge.SetDragRestrictInfo(source.bridge, JSON.stringify(info));
  }

  onMouseLeftDown(event: PagePoint): void {
    // The point is counted from `box`, so `setPosition` must have followed the element on the
    // page, or presses land beside their target.
    this.bridge.MouseLeftPress(...this.#pointOf(event));
  }

  onMouseMove(event: PagePoint): void {
    this.bridge.MouseMove(...this.#pointOf(event));
  }

  onMouseUp(event: PagePoint): void {
    this.bridge.MouseRelease(...this.#pointOf(event));
  }

  /** The entries of the context menu, if there is one. */
  onMouseRightDown(
    event: PagePoint,
    target: RightPressTarget,
    uuid?: string,
  ): MenuEntry[] | undefined {
    const answer = this.bridge.MouseRightPress(...this.#pointOf(event), target, uuid);
    // `entries` is false when the engine did not answer with true, and the menu text is then not
    // parsed. The array check below turns that, and any parsed value that is no list, into
    // undefined.
    const entries = isSameString(answer?.ret, true) && safeJsonParse(answer?.menuInfo);
    return Array.isArray(entries) ? entries : undefined;
  }

  /** Mice count in page pixels, surfaces in device pixels. */
  #pointOf({ clientX, clientY }: PagePoint): [x: number, y: number] {
    const { x = 0, y = 0 } = this.box ?? {};
    // With the box at x 100, a press at `clientX` 150 and a ratio of 1.5, the engine gets (150 -
    // 100) * 1.5 = 75. The ratio is read on each call, so a change of zoom or screen counts from
    // the next event.
    return [(clientX - x) * devicePixelRatio, (clientY - y) * devicePixelRatio];
  }
}
