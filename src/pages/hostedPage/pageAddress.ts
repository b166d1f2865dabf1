export const PageKind = {
  SELECTOR: "commodity-selector",
  LIST: "commodity-list",
  UNKNOWN: "UNKNOW",
} as const;
export type PageKind = (typeof PageKind)[keyof typeof PageKind];

export function kindOf(address: string): PageKind {
  if (address.includes("brivo/ovra-commodity-selector")) return PageKind.SELECTOR;
  if (address.includes("brivo/ovra-commodity-list")) return PageKind.LIST;
  return PageKind.UNKNOWN;
}

/** Open for a whole evening: these pages are watched for how much memory they take. */
export const growsLong = (address: string): boolean =>
  address.includes("mqv/live-commodity-list") || address.includes("brivo/ovra-commodity-list");

/** Pages that are about the live that runs: without one they have nothing to show. */
export const needsLive = (address: string): boolean =>
  address === "" || pageInfoOf(address) !== null;

/** Title and cross are this window's own. Fails where the page's information is no JSON. */
export function withOwnHead(address: string): string {
  const text = pageInfoOf(address);
  if (text === null) return address;
  const info = JSON.parse(text) as object;
  const url = new URL(address);
  url.searchParams.set("pageInfo", JSON.stringify({ ...info, title: "", closeable: false }));
  return url.href;
}

const pageInfoOf = (address: string): string | null =>
  URL.canParse(address) ? new URL(address).searchParams.get("pageInfo") : null;
