import { observable } from "mobx";

import { settings } from "#common/settings.ts";
import { textOf } from "#common/text.ts";
import { files } from "#platform/desktop/page/files.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { hostedPage } from "#windows/hostedPage.ts";

/** Goods without a picture of their own: the host holds them into the camera, and goes on at the service. */

export interface LightPublishEntry {
  type?: unknown;
  title?: unknown;
  /** The service's page for it. */
  externalUrl?: unknown;
}

/** The host gets a moment to show the goods. */
const TAKEN_AFTER = 1000;
const UPLOADED_WITHIN = 20_000;
const SIDE = 720;
const WINDOW = { width: 375, height: 600 };

/** The host reads over the preview that his picture is taken. */
export const snapshotNotice = observable({ showPreviewSnapshot: false });

export function publishPreviewSnapshot(entry: LightPublishEntry): void {
  snapshotNotice.showPreviewSnapshot = true;
  setTimeout(() => {
    void triggerSnapshot().then(({ url, message }) => {
      snapshotNotice.showPreviewSnapshot = false;
      if (url) openLightPublishWindow(entry, url);
      else toast.error(message);
    });
  }, TAKEN_AFTER);
}

const FAILED = "截图失败，请重试";

/** The picture as the service has it, or why it has none. */
async function triggerSnapshot(): Promise<{ url?: string; message: string }> {
  const path = rootStore().streaming.displayPreview?.doSnapshot(SIDE, SIDE)?.image_path;
  if (!path) {
    rendererLogger.error("[triggerSnapshot] imgPath error");
    return { message: FAILED };
  }
  try {
    const { data, message } = await upload(path);
    if (!data?.itemPicUrl) {
      rendererLogger.error("[triggerSnapshot]uploadRes error", message);
      return { message: message || FAILED };
    }
    return { url: data.itemPicUrl, message: "" };
  } catch (error) {
    rendererLogger.error("[triggerSnapshot] error", error);
    return { message: String(error) };
  } finally {
    files.remove(path);
  }
}

async function upload(path: string) {
  const form = new FormData();
  const bytes = new Uint8Array(await files.readBytes(path));
  form.set("file", new Blob([bytes]), path.split(/[\\/]/).at(-1));
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  const response = await fetch(`${platform}/restful/api/itemLighting/pic/upload`, {
    method: "POST",
    credentials: "include",
    body: form,
    signal: AbortSignal.timeout(UPLOADED_WITHIN), // the preview is covered until then
  });
  return (await response.json()) as { data?: { itemPicUrl?: string }; message?: string };
}

function openLightPublishWindow({ type, title, externalUrl }: LightPublishEntry, itemImg: string) {
  const liveId = rootStore().streaming.currentLiveDetail?.id;
  if (!liveId) return;
  rendererLogger.info("View_FuncUse_LightPublish", type);
  const url = new URL(textOf(externalUrl));
  const added = { from: "ZDV", bizType: textOf(type), liveId, itemImg };
  for (const [name, value] of Object.entries(added)) url.searchParams.set(name, value);
  url.searchParams.sort();
  openWindow(hostedPage, { ...WINDOW, url: url.href, innerInfo: { title: textOf(title) } });
}
