import { DEFAULT_TOOL_SIZE } from "#common/mainWindow.ts";
import { WindowType } from "#common/windowType.ts";
import { pageInfoOf } from "#shell/windows/windowKey.ts";
import {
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
  const transparent = isTransparent(data);
  const overList = isSelector && commodityList !== undefined;
  const width = lengthOr(data["width"], transparent ? 300 : DEFAULT_TOOL_SIZE.width);
  const height =
    lengthOr(data["height"], transparent ? 400 : DEFAULT_TOOL_SIZE.height) -
    (pageInfoOf(address) ? 30 : 0);
  return {
    page: HOSTED_PAGE,
    title: titleOf(data),
    size: { width, height },
    minimum: { width: Math.min(width, 680), height: Math.min(height, 500) },
    crossOrigin: true,
    // the list of goods is minimised by itself: a workbench that it stands over would go with it
    ...((transparent || kind !== CommodityPage.COMMODITY_LIST) && {
      parent: overList
        ? { type: WindowType.IFRAME_MODAL, selector: { url: commodityList } }
        : { type: WindowType.STREAMING },
    }),
    ...((overList || transparent) && { modal: true }),
    // edges and prices of the list would stick out
    ...(overList && { coversParent: true, forgetsPlace: true }),
    // with a head of its own the host can take hold of it
    ...(transparent && data["disableCustomHeader"] ? { resizable: false } : {}),
  };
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
