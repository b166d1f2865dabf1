/*
 * Registers a callback on a green-screen filter, logs each answer and acts on two kinds of it. An
 * answer with a still's path is sent on to the main process, and an automatic adjustment that
 * reports green raises an error toast; other answers end with the log entry.
 */
import { ChromaColor, FilterAction } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { isSameString } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { FilterCallbackType } from "#streaming/sdk/bridge/filterBridge.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { SourceOwner } from "#streaming/sdk/models/source.ts";

/** What a green-screen filter answers when it was asked for something. */
export function hearGreenScreen({ services }: SourceOwner, filter: Filter): void {
  filter.RegisterFilterCallback(
    FilterCallbackType.OVLIVE_GREEN_SCREEN_CALLBACK,
    (text: string | undefined) => {
      // Empty or missing text is read as an empty object, which has no type and so sets off
      // neither branch.
      const report = safeJsonParse(text || "{}") as { type?: number; Info?: string } | undefined;
      rendererLogger.info("绿幕相关回调", report);
      // `Info` is JSON text inside the JSON, hence the second parse. The fallback keeps the
      // destructuring from throwing when that yields null or undefined.
      const info = (safeJsonParse(report?.Info) ?? {}) as Readonly<Record<string, string>>;
      const { image_path, color_type } = info;
      // the still is for the window where regions are drawn
      if (report?.type === FilterAction.CAMERA_DEFAULT_FILTERS && image_path)
        tellMain(IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE, { image_path });
      // the colour of a cloth is its own
      if (report?.type === FilterAction.AUTO_ADJUST && isSameString(color_type, ChromaColor.green))
        services.toast.error("检测到您未使用绿幕，无法调整");
    },
    { callbackType: NativeCallbackType.FILTER_CHROMA_KEY_CALLBACK },
  );
}
