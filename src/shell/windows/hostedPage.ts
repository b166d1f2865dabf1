import { DEFAULT_TOOL_SIZE, type Size, WINDOW_BORDER_MARGIN } from "#common/mainWindow.ts";
import { WindowType } from "#common/windowType.ts";
import { pageInfoOf } from "#shell/windows/windowKey.ts";
import {
  type Desk,
  lengthOr,
  HOSTED_PAGE,
  type PageData,
  titleOf,
  type WindowRow,
} from "#shell/windows/windowTable.ts";

/** Pages of the marketplace that a window shows: what they are and how their window looks. */
const CommodityPage = {
  COMMODITY_SELECTOR: "commodity-selector",
  COMMODITY_LIST: "commodity-list",
  UNKNOW: "UNKNOW",
} as const;
const OLDER_SELECTOR = "mqv/app-live-interact-commodity";
export type CommodityPage = (typeof CommodityPage)[keyof typeof CommodityPage];

export function classifyCommodityUrl(address: string): CommodityPage {
  if (address.includes("brivo/ovra-commodity-selector")) return CommodityPage.COMMODITY_SELECTOR;
  if (address.includes("brivo/ovra-commodity-list")) return CommodityPage.COMMODITY_LIST;
  return CommodityPage.UNKNOW;
}

/** `commodityList`: the address of the commodity list when its window is open. */
export function hostedPageRow(data: PageData, commodityList: string | undefined): WindowRow {
  const address = addressOf(data);
  const kind = classifyCommodityUrl(address);
  const isSelector = kind === CommodityPage.COMMODITY_SELECTOR;
  const isList = kind === CommodityPage.COMMODITY_LIST && !isTransparent(data);
  const addsGoods = isSelector || address.includes(OLDER_SELECTOR);
  const transparent = isTransparent(data);
  const overList = isSelector && commodityList !== undefined;
  const width = lengthOr(data["width"], transparent ? 300 : DEFAULT_TOOL_SIZE.width);
  const height =
    lengthOr(data["height"], transparent ? 400 : DEFAULT_TOOL_SIZE.height) -
    (pageInfoOf(address) ? 30 : 0);
  return {
    page: HOSTED_PAGE,
    title: titleOf(data),
    size: isList ? overRightColumn : { width, height },
    minimum:
      isList || addsGoods ? GOODS : { width: Math.min(width, 680), height: Math.min(height, 500) },
    ...(addsGoods && { besidePicture: true, scrolls: true }),
    crossOrigin: true,
    parent: overList
      ? { type: WindowType.IFRAME_MODAL, selector: { url: commodityList } }
      : { type: WindowType.STREAMING },
    ...((overList || transparent) && { modal: true }),
    // with a head of its own the host can take hold of it
    ...(transparent && data["disableCustomHeader"] ? { resizable: false } : {}),
  };
}

/** Without the margin that every window gets. */
const GOODS: Size = {
  width: 300 - 2 * WINDOW_BORDER_MARGIN,
  height: 420 - 2 * WINDOW_BORDER_MARGIN,
};

/** Who explains his goods sees his picture, his sound and the newest comments beside them. */
function overRightColumn(_data: PageData, { workbench, places: { pictures, profile } }: Desk) {
  if (!workbench) return GOODS;
  const y = profile ? profile.y + profile.height : (pictures?.y ?? workbench.y);
  return { ...GOODS, x: workbench.x + workbench.width - 300, y };
}

function isTransparent(data: PageData): boolean {
  return Boolean(data["transparent"]);
}

export function addressOf({ url }: PageData): string {
  return typeof url === "string" ? url : "";
}

/** The address that fills the window by itself; none when our own page frames it. */
export function remoteAddress(data: PageData): string | undefined {
  const address = addressOf(data);
  return isTransparent(data) && isWebAddress(address) ? address : undefined;
}

/** Hosted pages and messages name addresses: only those of the web are shown. */
export function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address) && URL.canParse(address);
}
