/** The page that a record comes from. A process without pages has none, and these are empty there. */

interface PageGlobals {
  onload?: unknown;
  location?: { href: string; hash: string; search: string };
  document?: {
    title: string;
    referrer: string;
    querySelector(selector: string): { getAttribute(name: string): string | null } | null;
  };
  devicePixelRatio?: number;
  screen?: { width: number; height: number };
  navigator?: { connection?: { effectiveType?: string; type?: string } };
}

const LONGEST_VALUE = 512;

export const checkWin = (): boolean => "onload" in globalThis;
const getWin = () => (checkWin() ? (globalThis as unknown as PageGlobals) : undefined);

export const getUrl = (): string => getOriginUrl().replace(/[?#].*$/s, "");
export const getOriginUrl = (): string => getWin()?.location?.href ?? "";
export const getUrlHash = (): string => withoutFirstSign(getWin()?.location?.hash ?? "");
export const getUrlQuery = (): string => withoutFirstSign(getWin()?.location?.search ?? "");

/** "#/list" is "/list", "?a=1" is "a=1". */
function withoutFirstSign(text: string): string {
  return text.replace(/^\?/, "").replace("#", "");
}

export interface PageConfig {
  ignoredQueries?: readonly string[];
  getUrl?: unknown;
}

export function getCommonInfo({ ignoredQueries = [], getUrl: ownUrl }: PageConfig) {
  const page = getWin();
  if (!page) return {};
  const filtered = (address: string) => filterAddress(address, ignoredQueries);
  const { effectiveType, type = "" } = page.navigator?.connection ?? {};
  return {
    url: typeof ownUrl === "function" ? (ownUrl as () => unknown)() : filtered(getUrl()),
    origin_url: filtered(getOriginUrl()),
    referrer: filtered(page.document?.referrer ?? ""),
    title: page.document?.title,
    hash: getUrlHash(),
    query: filtered(getUrlQuery()),
    dpr: page.devicePixelRatio ?? 1,
    sr: page.screen ? `${page.screen.width}x${page.screen.height}` : "",
    net_type: effectiveType ?? type,
  };
}

/** `<meta name="page-tag" content="version=2,grey=on">` */
export function getPageMetaConfig(): Record<string, string | undefined> {
  const content = getWin()
    ?.document?.querySelector('meta[name="page-tag"]')
    ?.getAttribute("content");
  if (!content) return {};
  return Object.fromEntries(
    content.split(",").map((pair) => {
      const [key = "", value] = pair.split("=");
      return [key, value] as const;
    }),
  );
}

/** An address, or a query alone, without the parts that must not be told; its keys in order. */
export function filterAddress(address: string, ignored: readonly string[]): string {
  if (!address) return "";
  const isAddress = address.includes("?");
  if (!isAddress && address.includes("http")) return address;
  const [base = "", query = ""] = isAddress ? address.split("?") : ["", address];
  const values = new Map<string, string[]>();
  for (const pair of query
    .trim()
    .replace(/^[?#&]/, "")
    .split("&")) {
    if (!pair) continue;
    const [key = "", ...rest] = pair.replaceAll("+", " ").split("=");
    const name = decodeURIComponent(key);
    values.set(name, [...(values.get(name) ?? []), decodeURIComponent(rest.join("="))]);
  }
  const kept = [...values]
    .filter(([key]) => !ignored.includes(key))
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
    .map(([key, all]) => {
      const value = all.map((one) => encodeURIComponent(one.slice(0, LONGEST_VALUE))).join(",");
      return value ? `${encodeURIComponent(key)}=${value}` : encodeURIComponent(key);
    });
  return `${base}${isAddress ? "?" : ""}${kept.join("&")}`;
}
