import { SourceType } from "#common/sources.ts";
import { textOf } from "#common/text.ts";
import { type CameraModel, type InputVerdict, judgeCameras } from "#streaming/state/inputRules.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

/** Whether the cameras of the current scene give enough for the chosen size of the stream. */
export function judgeInput(streaming: StreamingStore): InputVerdict {
  const sources = streaming.streamSdk?.getCurrentScene()?.getSourceListFlat() ?? [];
  const cameras = sources
    .filter(({ type }) => type === SourceType.CAMERA)
    .map((camera) => {
      const { settings } = camera;
      const { width, height } = camera.getSize();
      return {
        // what comes counts: a camera may have less than the host has asked of it
        resolution: width > 0 ? `${width}x${height}` : textOf(settings["resolution"]),
        maxResolution: textOf(settings["max_resolution"]),
        deviceId: textOf(settings["video_device_id"]),
      };
    });
  const models = streaming.nodeSdkConfig?.["cameraResolutionConfig_V1"];
  const known = Array.isArray(models) ? (models as CameraModel[]) : [];
  return judgeCameras(cameras, known, streaming.globalSetting.resolutionType);
}
