import { Anchor } from "@mantine/core";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { settings } from "#common/settings.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

interface CameraReport {
  result?: unknown;
  method?: string;
}

/** Listens to the cameras of the current scene, and warns of one that another program makes up. */
export function checkValidCamera(warnsOfVirtual = true): void {
  const { streaming } = rootStore();
  const liveId = streaming.currentLiveDetail?.id ?? localStore.get(StoreKey.CURRENT_LIVE_ID);
  rendererLogger.info("[CheckValidCamera]ready", liveId);
  const sources = startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];
  for (const camera of sources.filter(({ type }) => isCameraType(type))) {
    rendererLogger.info("[CheckValidCamera]start", camera.name);
    camera.setCameraConnectCallBack((text: string) => {
      rendererLogger.info("[CheckValidCamera]setCameraConnectCallBack", text);
      take(camera, safeJsonParse(text) ?? {});
    });
    if (warnsOfVirtual) checkDevice(camera, liveId);
  }
}

function checkDevice(camera: Source, liveId: string | undefined): void {
  const isObsCamera = isVirtual(camera);
  const cameraFrame = startedEngine().roomStatus?.fps;
  if (liveId && cameraFrame)
    liveRoomApi
      .reportCamera({ isObsCamera, cameraFrame, liveId: Number(liveId) })
      .catch((error: unknown) => rendererLogger.info("[CheckValidCamera]report fail", error));
  if (!isObsCamera) return;
  rendererLogger.info("[CheckValidCamera]obs virtual camera");
  toast.error("检测到当前正在使用虚拟摄像头，卡顿及闪退风险较大，请谨慎使用", {
    key: "virtual-camera-error-tip",
    seconds: 10,
  });
  closeBeautyOnce(camera);
}

const NO_BEAUTY = {
  isOpenBeautyBody: false,
  isOpenSkinBeauty: false,
  isOpenFaceShape: false,
  is_open_clut: false,
  isRemoveMakeUpMaterial: true,
};

/** Such a camera brings its own looks. A host who wants ours too turns them on again. */
function closeBeautyOnce(camera: Source): void {
  if (
    !localStore.isOn(StoreKey.ENABLE_CLOSE_MEIYAN_BY_VIRTUAL_CAMERA) ||
    localStore.isOn(StoreKey.CLOSE_MEIYAN_BY_VIRTUAL_CAMERA)
  )
    return;
  rendererLogger.info("[CheckValidCamera]closeMeiyanByVirtualCamera");
  localStore.set(StoreKey.CLOSE_MEIYAN_BY_VIRTUAL_CAMERA, true);
  camera.filterOf(BEAUTY_FILTER)?.change(NO_BEAUTY);
}

function isVirtual(camera: Source): boolean {
  const names = rootStore().streaming.nodeSdkConfig?.["VirtualCameraList"];
  const device = textOf(camera.getPropertyAndSettingValueByName("video_device_id"));
  return Array.isArray(names) && names.some((name) => device.includes(textOf(name)));
}

function take(camera: Source, { result, method }: CameraReport): void {
  // its picture's size is known only now
  camera.sdkInstance.services.checkSourceAdaptSize(camera);
  if (result === "inuse")
    toast.error(
      "摄像头添加失败，当前摄像头被其他软件占用，请在其他应用中取消使用或重新插拔摄像头后重试",
      { key: camera.uuid, seconds: 10 },
    );
  if (result === "error")
    toast.error(
      <>
        检测到您当前摄像头设备不可用，请检查设备连接是否正常
        <Anchor size="sm" onClick={() => openExternal(`${settings.helpAddress}/devices`)}>
          《设备推荐白皮书》
        </Anchor>
      </>,
      { key: camera.uuid, seconds: 10 },
    );
  if (method === "SourceBrightnessChanged") {
    camera.setSettings(textOf(result));
  }
  const isBound = isSameString(result, true);
  if (method !== "CameraReuse" || !(isBound || isSameString(result, false))) return;
  for (const filter of camera.filters)
    if (isBound) filter.BindSource(camera.uuid, filter.type);
    else filter.UnBindSource(camera.uuid);
}
