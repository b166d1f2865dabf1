import { LiveRoomStatus } from "#common/live.ts";
import { SourceType, OBS_VIRTUAL_CAMERA_NAME, VIDEO_DEVICE_ID_PROPERTY } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { VideoEncoderType } from "#common/stream.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { judgeInput } from "#streaming/state/judgeInput.ts";
import { parseLiveDetail } from "#streaming/state/liveDetail.ts";
import { onAir } from "#streaming/state/onAir.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

export interface StreamStart {
  /** The number of the host's word on which it rests. */
  word: number;
  anchorLevel?: string | undefined;
  /** Push to the host's own address. */
  useSelfRtmp?: boolean | undefined;
  extInfo?: string | undefined;
  /** The page has come back, and the push goes on. */
  isMainReconnect?: boolean;
  /** The engine has come back, and the push goes on. */
  isSdkReconnect?: boolean;
  streamUrl?: string;
  /** Where the service wants the live; without either address it is asked. */
  pushAddress?: string | undefined;
  resetStartStreamFlag?: boolean;
  /** A push that runs ends before. */
  isNew?: boolean;
  /** It stays where it is pushed now. */
  staysThere?: boolean;
  liveType?: number | undefined;
}

/** Has the engine push the current live. */
export async function startStream(store: StreamingStore, start: StreamStart): Promise<void> {
  const { currentLiveDetail: live, streamSdk } = store;
  if (!live) {
    toast.error("直播间信息获取失败，请稍后重试");
    return;
  }
  if (!streamSdk) return;
  rendererLogger.info("[StreamingStore]start stream");
  const { word, extInfo, liveType, anchorLevel, streamUrl = "" } = start;
  const { isMainReconnect = false, isSdkReconnect = false } = start;
  const goesOn = isMainReconnect || isSdkReconnect || start.staysThere === true;
  streamSdk.setStreamInfo(
    live.id,
    store.globalSetting,
    store.hotStreamMainSupportInfo,
    store.encryptProtocol,
    extInfo,
    liveType,
  );
  // the host may have chosen the other shape while the last push ran, whose size could not change
  streamSdk.setStreamSettings({ IsLandscape: isSameString(live.landscape, true) });
  const isDelayed = store.globalSetting.streamDelaySecond > 0;
  store.updateGlobalSetting({ useSelfRtmp: isDelayed || (start.useSelfRtmp ?? false) });

  const resolution = streamSdk.getStreamSettings()["ResolutionType"] as Resolution | undefined;
  // only before the push: another size on the air would cost the viewers some seconds
  if (!streamSdk.checkIsStreaming() && judgeInput(store) !== "enough")
    streamSdk.mediaSwitch(Resolution.RESOLUTION_720X1280, VideoEncoderType.ENCODER_UNDEFINED);
  const started = streamSdk.startStreaming({
    word,
    preferGpuEncode: usesAdapter(store),
    streamUrl,
    pushAddress: start.pushAddress,
    goesOn,
    isNew: start.isNew ?? false,
    resetStartStreamFlag: start.resetStartStreamFlag ?? false,
    ...(anchorLevel !== undefined && { anchorLevel }),
  });
  streamSdk.setLycAntiPiracyServiceEnable({ enable: true, live_id: live.id, strength: 100 });
  streamSdk.setLycInitAntiHangUpEnable({ enable: true, live_id: live.id });
  if (!isSdkReconnect) {
    localStore.set(StoreKey.LAST_STREAM_RESOLUTION, resolution);
    store.startReportTaskTiming(live.id);
    void refreshLiveDetail(store, live.id);
    void reportCamera(streamSdk, live.id);
  }
  await started;
}

function usesAdapter({ globalSetting }: StreamingStore): boolean {
  const { showHwEncodeSwitch, openHwEncode, cpuEnableFor1080, gpuEnableFor1080, resolutionType } =
    globalSetting;
  const is1080 = resolutionType === Resolution.RESOLUTION_1080X1920;
  const isUsed =
    (showHwEncodeSwitch && openHwEncode) || (!cpuEnableFor1080 && is1080 && gpuEnableFor1080);
  rendererLogger.info("[StreamingStore]useHwEncode", isUsed, globalSetting);
  return isUsed;
}

/** The service has changed the live by its start. */
async function refreshLiveDetail(store: StreamingStore, liveId: string): Promise<void> {
  const holds = untilHeSaysElse();
  try {
    const { liveInfoDOString } = await liveRoomApi.fetchLiveDetail({ liveId });
    const live = parseLiveDetail(liveInfoDOString);
    if (!live || !holds()) return;
    if (live.roomStatus === LiveRoomStatus.END) {
      onAir.happened({ what: "closed" }); // while no page could hear it
      return;
    }
    store.refreshCurrentLiveDetail(live);
  } catch (error) {
    rendererLogger.info("[StreamingStore]live detail fail", error);
  }
}

/** Whether the picture comes from another program's virtual camera. */
async function reportCamera(streamSdk: StreamSdk, liveId: string): Promise<void> {
  const cameras = streamSdk.getSourcesByType(SourceType.CAMERA);
  const isObsCamera = cameras.some((camera) =>
    textOf(camera.getComboListPropertyValueByName(VIDEO_DEVICE_ID_PROPERTY)).includes(
      OBS_VIRTUAL_CAMERA_NAME,
    ),
  );
  rendererLogger.info("[StreamingStore]report obs camera info", isObsCamera);
  const cameraFrame = streamSdk.roomStatus?.fps;
  if (!cameraFrame) return;
  try {
    await liveRoomApi.reportCamera({ isObsCamera, cameraFrame, liveId: Number(liveId) });
  } catch (error) {
    rendererLogger.info("[StreamingStore]report obs camera fail", error);
  }
}
