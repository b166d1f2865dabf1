import { IpcChannel } from "#common/ipcChannel.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { files } from "#platform/desktop/page/files.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { UploadTarget } from "#renderer/base/tables/material.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Two are taken of each product, one after the other. */
const fields = [
  ["pic1", "originPic1"],
  ["pic2", "originPic2"],
] as const;

/** The service checks that the host shows what he talks about: it gets his picture beside the product's. */
export function sendProductPictures(streamSdk: StreamSdk): void {
  streamSdk.setProductSnapshotCallback((text: string) => {
    const taken = safeJsonParse(text) as { image_path: string; times: number } | undefined;
    if (taken)
      sendPicture(taken.image_path, taken.times)
        .catch((error: unknown) => rendererLogger.info("[onProductSnapshot]fail", error))
        .finally(() => files.remove(taken.image_path));
  });
}

async function sendPicture(path: string, times: number): Promise<void> {
  const { streaming, timepointStore } = rootStore();
  const product = timepointStore.suspendingTimemovingInfo;
  const names = fields[times];
  rendererLogger.info("[onProductSnapshot]", path, times);
  if (!product || !names) return;
  const most = Number(streaming.terminalAIConfig?.["qstgoodsDetectVerifyGoodsNum"]) || 2;
  const images = [path, ...product.itemPic.slice(0, most)];
  const composed = await askMain(IpcChannel.EVENT_MAKE_PRODUCT_VERIFY_IMAGE, { images });
  if (composed === undefined) return;
  const composedUrl = await upload(composed);
  files.remove(composed);
  const url = composedUrl && (await upload(path));
  if (!url) return;
  Object.assign(product, { [names[0]]: composedUrl, [names[1]]: url });
  if (times === 1) await liveRoomApi.sendTimemovingPics({ ...product });
}

async function upload(localFilePath: string): Promise<string | undefined> {
  const extension = localFilePath.split(".").at(-1) ?? "png";
  const stored = await rootStore().oss.putLocalFile({
    localFilePath,
    ossFilePath: `OVLiveStudio/pictures/${crypto.randomUUID()}.${extension}`,
    target: UploadTarget.PC_OVLIVESTUDIO,
  });
  return stored?.url;
}
