import { DialogResult } from "#common/dialogResult.ts";
import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { GpuSelection } from "#common/stream.ts";
import type { Adapter } from "#platform/media/protocol.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { NATIVE_SDK_DATA_DIR, writeInfoToLocalPath } from "#renderer/base/jsonFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { openDocument } from "#streaming/start/resolutionNotices.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const PLAIN_CAMERA = {
  isOpenSkinBeauty: false,
  isOpenFaceShape: false,
  is_open_clut: false,
  isRemoveMakeUpMaterial: true,
};

/** Leaves word of the graphics adapter; a machine without any cannot stream, and the program ends. */
export async function reportGpuInfo(
  streaming: StreamingStore,
  streamSdk: StreamSdk,
  userId: string,
): Promise<void> {
  const adapters = (selection: GpuSelection) =>
    (safeJsonParse(streamSdk.getGPUAdapterInfo(selection)) ?? []) as readonly Adapter[];
  if (adapters(GpuSelection.GPU_ALL).length === 0) {
    rendererLogger.info("[StreamingStore]gpu empty");
    for (const camera of streamSdk.getSourcesByType(SourceType.CAMERA))
      camera.filterOf(BEAUTY_FILTER)?.change(PLAIN_CAMERA);
    const answer = await confirm({
      title: "温馨提示",
      content: "检测到您当前无可用显卡设备，可能会造成直播卡顿，建议按照显卡自查文档自查显卡设备",
      okText: "我知道了",
      showCancel: true,
      cancelText: "显卡自查文档",
      order: 999,
    });
    if (answer === DialogResult.cancel) openDocument("/qzrh/help/gg6xdfr0noy3xr78");
    tellMain(IpcChannel.APP_EXIT);
    return;
  }
  const isDiscrete = localStore.isOn(StoreKey.IS_FORCE_DISCRETECARD);
  const [adapter] = adapters(
    isDiscrete ? GpuSelection.GPU_FORCE_DISCRETE : GpuSelection.GPU_FORCE_INTEGRATED,
  );
  if (!adapter) return;
  sendTrace(streamSdk, "mlGPUInfo", {
    gpuName: adapter.adapterName,
    gpuType: adapter.adapterType,
    gpuIndex: adapter.adapterIndex,
    live_id: streaming.currentLiveDetail?.id,
    user_id: userId,
  });
  writeInfoToLocalPath(`${NATIVE_SDK_DATA_DIR}/hardwareinfo.json`, JSON.stringify(adapter));
}
