import { pickBy } from "lodash-es";

import { BEAUTY_FILTER } from "#common/filters.ts";
import type { FilterSetting } from "#common/filterSettings.ts";
import { isSource } from "#common/sourceKinds.ts";
import { SourceType, FrameSourceName, RecorderType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, isSameString, textOf } from "#common/text.ts";
import { files } from "#platform/desktop/page/files.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { UploadTarget } from "#renderer/base/tables/material.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { VideoFrameStage } from "#streaming/direction/cameras/videoFrameStage.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** What the service and the windows about the machine ask of the host's cameras. */

/** Kind of smoothing. */
const BY_AI = 2;

/** Where the first camera or capture card stands, -1 without one. */
export const findFirstCameraIndex = (sources: readonly Source[]): number =>
  sources.findIndex(({ type }) => isSource(type, "host"));

const has = (filter: Filter, name: FilterSetting, value: unknown) =>
  isSameString(filter.getPropertyAndSettingValueByName(name), value);

/** Which of the costly effects any camera of the current scene has on. */
export function getCameraBeautyFlags(): { isOpenBlurAI: boolean; isOpenCameraMeiZhuang: boolean } {
  const sources = rootStore().streaming.streamSdk?.getCurrentScene()?.getSourceListFlat() ?? [];
  const filters = sources
    .filter(({ type }) => type === SourceType.CAMERA)
    .flatMap((c) => c.filters);
  return {
    isOpenBlurAI: filters.some(
      (filter) =>
        filter.type === BEAUTY_FILTER &&
        has(filter, "isOpenSkinBeauty", true) &&
        has(filter, "blurAlphaType", BY_AI),
    ),
    isOpenCameraMeiZhuang: filters.some((filter) => !has(filter, "MakeUpMaterialID", "")),
  };
}

/** A clip of the raw camera for the service's own look at it. */
export function startDiagnoseVideoRecord(taskId: string, task: unknown): void {
  const camera = rootStore().streaming.getTopVisibleCamera();
  if (!camera) return;
  const { name = FrameSourceName.CaptureVideo, args } = fieldsOf(task);
  // the order comes from outside: it says how long and how large, never where to
  const wish = pickBy(fieldsOf(args), (value) => typeof value === "number");
  const note = { task_name: textOf(name), task_id: taskId };
  const options = { autoRelease: true, canOverride: false };
  const take = (text: string) => {
    rendererLogger.info("[BeamMsg]startVideoRecord succ", text);
    const { success, video_path } = fieldsOf(safeJsonParse(text));
    if (isSameString(success, true) && video_path) void sendClip(textOf(video_path), note);
  };
  camera.startRecord(
    RecorderType.OVLIVE_RECORDER_TYPE_VIDEO_CAPTURE,
    JSON.stringify(wish),
    take,
    options,
  );
}

async function sendClip(path: string, note: object): Promise<void> {
  const { oss, user } = rootStore();
  const liveId = textOf(localStore.get(StoreKey.CURRENT_LIVE_ID));
  const stored = await oss.putLocalFile({
    localFilePath: path,
    ossFilePath: `OVLiveStudio/Diagnose/PC/${user.userId}_${liveId}_${Date.now()}_capture.mp4`,
    target: UploadTarget.PC_OVLIVESTUDIO,
  });
  rendererLogger.info("[BeamMsg]video record upload", stored ? "succ" : "fail");
  sendTrace(startedEngine(), "diagnoseRecordResult", {
    user_id: user.userId,
    live_id: liveId,
    ...note,
    file_url: stored?.url ?? "",
    upload_result: String(stored !== undefined),
    error_info: stored ? "null" : "upload failed",
  });
  files.remove(path);
}

/** The web address of a picture of the camera; empty when there is none. */
export async function getCameraSnapshot(wish: unknown): Promise<string | undefined> {
  const { oss, user } = rootStore();
  const given = fieldsOf(wish);
  const stage = Number(given["stage"] ?? VideoFrameStage.VIDEO_PREPROCESSED);
  const uuid = textOf(given["sourceId"]) || meantCamera()?.uuid;
  if (!uuid) return undefined;
  try {
    const taken = startedEngine().GetVideoFrame(uuid, stage);
    if (!taken?.ret || !taken.path) return "";
    const localFilePath = taken.path.replaceAll("\\", "/");
    const name = `${crypto.randomUUID()}.${localFilePath.split(".").at(-1)}`;
    const stored = await oss.putLocalFile({
      localFilePath,
      ossFilePath: `OVLiveStudio/cameraSnapshot/${user.userId}/${name}`,
      target: UploadTarget.PC_OVLIVESTUDIO,
    });
    files.remove(localFilePath);
    return stored?.url ?? "";
  } catch (error) {
    rendererLogger.error("[getCameraSnapshot] error: ", error);
    return "";
  }
}
