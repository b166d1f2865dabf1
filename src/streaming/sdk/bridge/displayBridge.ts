/*
 * Gives the page a drawing surface in the engine, reusing one that is already there where it fits.
 * The constructor first asks the client for the displays left over, picks one by render mode, and
 * creates a new one only if none can be taken over. After that the object only passes calls on:
 * the table's operations go to the native display under their own names, and its two callbacks go
 * through the shared registry.
 */
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { RenderMode } from "#common/stream.ts";
import type { NativeDisplay } from "#platform/media/client/nativeDisplay.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { windowOf } from "#platform/media/client/windowOf.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";
import type { SceneBridge } from "#streaming/sdk/bridge/sceneBridge.ts";
import type { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";

/** There can be several of these at a time, so each gets a surface of its own. */
const projections: ReadonlySet<RenderMode> = new Set([
  RenderMode.SCENE_PROJECTION,
  RenderMode.SOURCE_PROJECTION,
  RenderMode.PROJECTION_LINKMIC_RENDERING,
]);

/**
 * Callbacks are filed under the display's own uuid, so several displays can listen for the same
 * type without hearing each other.
 */
const DisplayOperations = bridgeOver<NativeDisplay>()(
  {
    forward: [
      "Position",
      "Resize",
      "GetUUID",
      "Show",
      "SetTransformType",
      "GetTransformInfo",
      "IsCoveredInScene",
      "SetTransformInfo",
      "SetDragRestrictInfo",
      "MouseLeftPress",
      "MouseMove",
      "MouseRelease",
      "MouseRightPress",
      "SetBackgroundColor",
      "SetDisplayDpi",
      "NudgeSelectSource",
      "CropItemSwitch",
      "ClampAspectSwitch",
      "AdsorbSelectSwitch",
      "GetScreenshot",
      "SetVisible",
      "Destory",
      "NativeRenderStart",
      "NativeRenderUpdate",
      "NativeRenderEnd",
    ],
    callbacks: {
      SetSourceTransformCallback: NativeCallbackType.SOURCE_TRANSFORM,
      SetNativeRenderDegradeCallback: NativeCallbackType.NATIVE_RENDER_DEGRADE,
    },
  },
  (bridge) => bridge.nativeIns?.GetUUID() ?? "",
);

export class DisplayBridge extends DisplayOperations {
  /** Takes over the surface that an earlier page left; a projection only in its own window. */
  constructor(
    windowHandle: unknown,
    mode: RenderMode,
    dpi: number,
    shown?: SceneBridge | SourceBridge,
    size?: { readonly width: number; readonly height: number },
  ) {
    const left = client.RestoreDisplay();
    rendererLogger.info("[StreamSdk]RestoreDisplay", left.length);
    // The mode alone decides for an ordinary display. Two source projections share a mode, so for
    // them the window has to match too.
    const same = left.find(
      (display) =>
        display.render_mode === mode &&
        (!projections.has(mode) || display.window === windowOf(windowHandle)),
    );
    if (!same) rendererLogger.info("[StreamSdk]CreateDisplay", mode);
    // Taking over passes on the window and what is shown, but neither dpi nor size; those reach
    // only a newly created display.
    super(
      same?.takeOver(windowHandle, shown?.nativeIns) ??
        client.newDisplay(windowHandle, mode, dpi, shown?.nativeIns, size?.width, size?.height),
    );
  }
}
