import { settings } from "#common/settings.ts";
import { textOf } from "#common/text.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { closeWindow, openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { commodityStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { hostedPage } from "#windows/hostedPage.ts";

/** The marketplace's own pages for the goods of a live, each in a window. */

const SIZE = { width: 800, height: 600 };

/** Where the service has them; it tells after the start. */
export const commodityPages = { commodityListUrl: "" };

/** Addresses that they were opened with; the list may be there from before this page. */
const opened = new Set([commodityStore.get("commodityListUrl")]);

/** Goods that the host adds in a window of another live would go to that one. */
export function closeGoodsOfOthers(liveId: string): void {
  for (const url of opened) {
    if (!url || new URLSearchParams(url).get("liveId") === liveId) continue;
    closeWindow(hostedPage, { url });
    opened.delete(url);
    if (url === commodityStore.get("commodityListUrl")) commodityStore.set("commodityListUrl", "");
  }
}

export function openCommodityListWindow(streaming: StreamingStore): void {
  const liveId = streaming.currentLiveDetail?.id;
  const { commodityListUrl } = commodityPages;
  if (!liveId) return;
  if (!commodityListUrl) {
    toast.error("网络异常，请稍后重试"); // the service has not told where they are
    return;
  }
  rendererLogger.info("View_FuncUse_CommodityList");
  const url = `${commodityListUrl}&liveId=${liveId}`;
  commodityStore.set("commodityListUrl", url);
  opened.add(url);
  openWindow(hostedPage, {
    ...SIZE,
    width: SIZE.width + 30,
    url,
    innerInfo: { title: "直播商品" },
  });
}

/** `params`: what a page asks of the newer selector; without them the host gets the older one. */
export function openCommoditySelectWindow(
  streaming: StreamingStore,
  params?: Readonly<Record<string, unknown>>,
): void {
  const liveId = streaming.currentLiveDetail?.id;
  if (!liveId) return;
  rendererLogger.info("View_FuncUse_CommoditySelect");
  const market = isPre() ? settings.pagePreAddress : settings.pageAddress;
  const query = new URLSearchParams({ ...(params ? NEWER : OLDER), liveId });
  for (const [name, value] of Object.entries(params ?? {})) query.set(name, textOf(value));
  const page = params
    ? "app/brivo/ovra-commodity-selector/index.html"
    : "app/mqv/app-live-interact-commodity/home/index.html";
  const url = `${market}/${page}?${query}`;
  opened.add(url);
  openWindow(hostedPage, {
    ...SIZE,
    url,
    innerInfo: { title: "商品上架" },
  });
}

const NEWER = { theme: "dark", entryType: "2" };
const OLDER = {
  entryType: "2",
  catId: "166",
  channelId: "7",
  roomType: "0",
  videoStatus: "3",
  theme: "dark",
  doNativeClose: "true",
  downloadValid: "true",
  scene: "zdv",
};
