/*
 * Registers a callback on a green-screen filter that logs each answer and posts the still through
 * the shell when one is there. The answer is JSON text whose `Info` is JSON text again, so it is
 * parsed in two steps.
 */
import { FilterAction } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { FilterCallbackType } from "#streaming/sdk/bridge/filterBridge.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";

/** Hands the camera's still that the green-screen filter takes to the window where regions are drawn. */
export function passOnGreenScreenStill(filter: Filter): void {
  filter.RegisterFilterCallback(
    FilterCallbackType.OVLIVE_GREEN_SCREEN_CALLBACK,
    (text: string | undefined) => {
      const report = safeJsonParse(text || "{}") as { type?: number; Info?: string } | undefined;
      rendererLogger.info("绿幕相关回调", report);
      // Other kinds of answer stop here, before their `Info` is parsed.
      if (report?.type !== FilterAction.CAMERA_DEFAULT_FILTERS) return;
      const still = safeJsonParse(report.Info) as { image_path?: string } | undefined;
      // The whole parsed object is posted, so further fields of `Info` travel along with the path.
      if (still?.image_path) shell.post(IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE, still);
    },
    { callbackType: NativeCallbackType.FILTER_CHROMA_KEY_CALLBACK },
  );
}
