import type { NudgeDirection, RightPressTarget, TransformAction } from "#common/sceneEditing.ts";
import type { RenderMode } from "#common/stream.ts";
import { isSameString } from "#common/text.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import type { TransformInfo } from "#platform/media/client/preview/transformInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import type { Callback } from "#streaming/sdk/bridge/callbackRegistry.ts";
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

type PagePoint = Pick<MouseEvent, "clientX" | "clientY">;
const BACKGROUND = 12;

/** A live picture in a window: preview, programme, or a projection of a scene or source. */
export class Display {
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
    this.windowHandle = windowHandle;
    this.bridge = new DisplayBridge(windowHandle, mode, dpi, shown?.bridge, box);
    if (box) {
      this.setPosition(box.x, box.y);
      this.resize(box.width, box.height);
    }
    this.setBackgroundColor(BACKGROUND, BACKGROUND, BACKGROUND);
    const { x = 0, y = 0, width = 0, height = 0 } = box ?? {};
    this.box = { x, y, width, height };
    this.freeClampAspectSwitch(false);
    this.edgeAdsorbSwitch(false);
    this.freeCropSwitch(false);
  }

  setPosition(x: number, y: number): boolean | undefined {
    if (this.box?.x === x && this.box.y === y) return true;
    if (this.box) Object.assign(this.box, { x, y });
    return this.bridge.Position(x, y);
  }

  resize(width: number, height: number): boolean | undefined {
    if (this.box?.width === width && this.box.height === height) return true;
    if (this.box) Object.assign(this.box, { width, height });
    return this.bridge.Resize(width, height);
  }

  /** A projection shows something else from now on. */
  show(shown: Scene | Source): void {
    this.bridge.Show(shown.bridge);
  }

  getUUid(): string | undefined {
    return this.bridge.GetUUID();
  }

  setSourceTransformType(source: Source, type: TransformAction): void {
    this.bridge.SetTransformType(source.bridge, type);
  }

  getSourceTransformInfo(
    source: Source,
    group?: Source,
    inDirectorMode?: boolean,
  ): TransformInfo | undefined {
    const answer = inDirectorMode
      ? this.bridge.GetTransformInfo(source.bridge, null, inDirectorMode)
      : this.bridge.GetTransformInfo(source.bridge, group?.bridge);
    return safeJsonParse(answer?.info) as TransformInfo | undefined;
  }

  isCoveredInScene(source: Source, inDirectorMode = false): boolean | undefined {
    return this.bridge.IsCoveredInScene(source.bridge, inDirectorMode);
  }

  /** `info`: JSON text of plain values under the names of `getSourceTransformInfo`. */
  setSourceTransformInfo(source: Source, info: string, group?: Source) {
    return group
      ? this.bridge.SetTransformInfo(info, source.bridge)
      : this.bridge.SetTransformInfo(source.bridge, info);
  }

  setSourceDragRestrictionInfo(source: Source, info: object): void {
    this.bridge.SetDragRestrictInfo(source.bridge, JSON.stringify(info));
  }

  onMouseLeftDown(event: PagePoint): void {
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
    const entries = isSameString(answer?.ret, true) && safeJsonParse(answer?.menuInfo);
    return Array.isArray(entries) ? entries : undefined;
  }

  /** Mice count in page pixels, surfaces in device pixels. */
  #pointOf({ clientX, clientY }: PagePoint): [x: number, y: number] {
    const { x = 0, y = 0 } = this.box ?? {};
    return [(clientX - x) * devicePixelRatio, (clientY - y) * devicePixelRatio];
  }

  setBackgroundColor(red: number, green: number, blue: number): void {
    this.bridge.SetBackgroundColor(red, green, blue);
  }

  setDisplayDpi(dpi: number): void {
    this.bridge.SetDisplayDpi(dpi);
  }

  moveSelectedSource(pixels: number, direction: NudgeDirection): void {
    this.bridge.NudgeSelectSource(pixels, direction);
  }

  /** Held keys: handles crop, proportions are free, edges do not hold. */
  freeCropSwitch(on: boolean): void {
    this.bridge.CropItemSwitch(on);
  }

  freeClampAspectSwitch(on: boolean): void {
    this.bridge.ClampAspectSwitch(on);
  }

  edgeAdsorbSwitch(on: boolean): void {
    this.bridge.AdsorbSelectSwitch(on);
  }

  onSelectedSourceTransformChanged(callback: Callback): void {
    this.bridge.SetSourceTransformCallback(callback);
  }

  onNativeRenderDegradeCallback(callback: Callback): void {
    this.bridge.SetNativeRenderDegradeCallback(callback);
  }

  doSnapshot(width: number, height: number): { image_path: string } | undefined {
    return this.bridge.GetScreenshot(width, height);
  }

  startNativeRender(kind: number, areas: string, dpi: number): void {
    this.bridge.NativeRenderStart(kind, areas, dpi);
  }

  updateNativeRender(kind: number, areas: string, dpi: number): void {
    this.bridge.NativeRenderUpdate(kind, areas, dpi);
  }

  endNativeRender(kind: number): void {
    this.bridge.NativeRenderEnd(kind);
  }

  setVisible(visible: boolean): void {
    this.bridge.SetVisible(visible);
  }

  destroy(): void {
    this.bridge.Destory();
  }
}
