import { GREEN_SCREEN_FILTER } from "#common/filters.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import { files } from "#platform/desktop/page/files.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { MediaChannel, type PictureRequest } from "#platform/media/protocol.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { UploadTarget } from "#renderer/base/tables/material.ts";
import { queryPyxoSnapshotPermission } from "#renderer/remote/queryPermissions.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** For hosts who agree to it, the service sees now and then what effects make of their cameras. */

const EVERY = 20 * 60_000;

export async function sendEffectPictures(): Promise<void> {
  try {
    const { openPyxoSnapshot } = await queryPyxoSnapshotPermission();
    if (!isSameString(openPyxoSnapshot, true)) return;
  } catch (error) {
    rendererLogger.info("[doPyxoSnapshotAndUpload] no permission", error);
    return;
  }
  const timer = setInterval(() => {
    // such pictures take the machine too long
    if (rootStore().streaming.globalSetting.resolutionType === Resolution.RESOLUTION_4K)
      clearInterval(timer);
    else void sendAll();
  }, EVERY);
}

async function sendAll(): Promise<void> {
  const sources = startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];
  for (const camera of sources.filter(({ type }) => isCameraType(type)))
    try {
      const record = await recordOf(camera);
      rendererLogger.info("[doPyxoSnapshotAndUpload] logInfo ", record);
      sendTrace(startedEngine(), "pyxoFilterSnapshot", record);
    } catch (error) {
      rendererLogger.error("[triggerPyxoSnapshot] error", error);
    }
}

async function recordOf(camera: Source): Promise<object> {
  const { streaming, user } = rootStore();
  const { displayPreview, isInDirectorMode } = streaming;
  const source = camera.uuid;
  const green = camera.filterOf(GREEN_SCREEN_FILTER);
  const device = textOf(camera.getPropertyAndSettingValueByName("video_device_id"));
  const raw = await upload("before_pyxo", camera, { source, filtered: false });
  return {
    live_id: streaming.currentLiveDetail?.id,
    user_id: user.userId,
    before_pyxo: raw,
    // the engine's looks come with the green screen, in one pass
    before_green_screen: raw,
    after_pyxo: await upload("after_pyxo", camera, { source }),
    scene_snapshot: await upload("scene_snapshot", camera, {}),
    green_is_open: isSameString(green?.getPropertyAndSettingValueByName("is_open"), true),
    is_obs_camera: device.includes("OBS Virtual Camera"),
    transformInfo: displayPreview?.getSourceTransformInfo(camera, undefined, isInDirectorMode),
    is_covered_in_scene: displayPreview?.isCoveredInScene(camera, isInDirectorMode),
  };
}

/** The picture's address at the service. */
async function upload(mark: string, { name }: Source, wish: PictureRequest): Promise<string> {
  const { oss, user } = rootStore();
  const path = textOf(await shell.call(MediaChannel.OPERATION, "snapshot", wish));
  const file = `${user.userId}_${Date.now()}_${name.replaceAll(/[/\\]/g, "_")}_${mark}.jpg`;
  const stored = await oss.putLocalFile({
    localFilePath: path,
    ossFilePath: `OVLiveStudio/pyxoFilterSnapshot/${file}`,
    target: UploadTarget.PC_OVLIVESTUDIO,
  });
  files.remove(path);
  if (!stored) throw new Error(`${mark} was not uploaded`);
  return stored.url;
}
