import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { tempFileStore } from "#renderer/base/stores.ts";
import { UploadTarget } from "#renderer/base/tables/material.ts";
import { isValidMediaSource } from "#streaming/direction/localFiles/validMedia.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Copies of the host's own files for the service: pictures for other devices, sound for its checks. */

const baseName = (path: string): string => path.split(/[/\\]/).at(-1) ?? "";

/** Gives a picture an address on the web. */
export async function setImageSourceHttpUrl(source: Source): Promise<void> {
  if (source.type !== SourceType.IMAGE) return;
  const { file, is_local_file: isLocal } = source.settings;
  const path = textOf(file);
  if (!isSameString(isLocal, true)) {
    source.httpImageUrl = path;
    return;
  }
  if (path === "") return;
  const { oss, streaming, user } = rootStore();
  const owner = `${user.userId}_${streaming.currentLiveDetail?.id ?? ""}`;
  const ossFilePath = `OVLiveStudio/itemSourceImage/${owner}_${baseName(path)}`;
  rendererLogger.info("[setImageSourceHttpUrl]", path, ossFilePath);
  const target = UploadTarget.PC_OVLIVESTUDIO;
  const stored = await oss.putLocalFile({ localFilePath: path, ossFilePath, target });
  if (!stored) {
    rendererLogger.error("[setImageSourceHttpUrl] error", path);
    return;
  }
  source.httpImageUrl = stored.url;
  const known = tempFileStore.get(StoreKey.LOCAL_IMAGE_SOURCE_UPLOADED);
  tempFileStore.set(StoreKey.LOCAL_IMAGE_SOURCE_UPLOADED, { ...known, [path]: stored.url });
}

/** While the host is on the air: the sound of his videos, each once. */
export async function separateSourceAudioToOss(changed?: Source, newPath = ""): Promise<void> {
  if (!onAir.isWanted) return;
  const videos = startedEngine()
    .scenes.flatMap((scene) => scene.getSourceListFlat())
    .filter((source) => isValidMediaSource(source));
  for (const video of videos) {
    const isNew = video.uuid === changed?.uuid && newPath !== "" && files.exists(newPath);
    const name = `${video.name.replaceAll(/[/\\]/g, "_")}_${isNew ? fileTag(newPath) : ""}`;
    const output = `${appInfo.userDataFolder}/${name}.aac`;
    const path = textOf(video.settings["local_file"]);
    const isKnown = underWay.has(output) || files.exists(output);
    if (isKnown || path === "" || !files.exists(path)) continue;
    underWay.add(output);
    try {
      await sendSound(video, output);
    } catch (error) {
      rendererLogger.error("separateSourceAudioToOss fail", error);
    }
    underWay.delete(output);
  }
}

/** A long film takes minutes, and the host may have changed another one by then. */
const underWay = new Set<string>();

/** Another file of the same name has another one. Reading a whole film for it would take too long. */
function fileTag(path: string): string {
  const { size, modified } = files.stat(path);
  return `${size.toString(36)}${Math.round(modified).toString(36)}.${path.split(".").at(-1)?.toLowerCase()}`;
}

async function sendSound(video: Source, output: string): Promise<void> {
  const { oss, streaming, user } = rootStore();
  const { currentLiveDetail: live } = streaming;
  if (!live) return;
  const failure = await new Promise<string | undefined>((resolve) => {
    startedEngine().asynFFmpegSeparateAudio(textOf(video.settings["local_file"]), output, resolve);
  });
  if (failure) {
    rendererLogger.info("asynFFmpegSeparateAudio fail: ", failure);
    return;
  }
  const stored = await oss.putLocalFile({
    localFilePath: output,
    ossFilePath: `audio/${user.userId}/${live.id}/time_${Date.now()}.aac`,
    target: UploadTarget.PC_LRC,
  });
  if (!stored) return;
  const screenInfo = JSON.stringify(startedEngine().collectSourceInfoToReport() ?? {});
  try {
    await liveRoomApi.uploadWatermark({ liveId: live.id, audioUrl: stored.url, screenInfo });
  } catch (error) {
    rendererLogger.info("uploadLiveWatermark fail", error);
  }
}
