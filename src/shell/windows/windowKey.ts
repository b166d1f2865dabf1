import { WindowType } from "#common/windowType.ts";

/** What a page names a window by, beside its type. It comes from outside: nothing in it is sure. */
export type WindowSelector = Readonly<Record<string, unknown>>;

const SCENE_PROJECTION = "SCENE_PROJECTION";

/** Windows that can be open several times are told apart by this; the others have no key. */
export function windowKey(type: string, selector: WindowSelector = {}): string | undefined {
  const { sourceId, id, url } = selector;
  switch (type) {
    case WindowType.SOURCE_EDIT:
      return nameOf(sourceId ?? id);
    case WindowType.FILTER_EDIT:
      return nameOf(sourceId);
    case WindowType.IFRAME_MODAL:
      return typeof url === "string" && url ? shownAddress(url) : undefined;
    case WindowType.PROJECTION_DISPLAY:
      // there is one projection of the scene, whatever it is called
      return selector["type"] === "scene" ? SCENE_PROJECTION : nameOf(id);
    default:
      return undefined;
  }
}

export interface PageInfo {
  url: string;
  title?: string;
}

/** The page that an address carries in its parameter `pageInfo`, for a page that frames it. */
export function pageInfoOf(address: string): PageInfo | undefined {
  const text = new URLSearchParams(address).get("pageInfo");
  if (!text) return undefined;
  try {
    const info = JSON.parse(text) as Partial<PageInfo> | null;
    return typeof info?.url === "string" ? { ...info, url: info.url } : undefined;
  } catch {
    return undefined; // then the address speaks for itself
  }
}

function shownAddress(address: string): string {
  return pageInfoOf(address)?.url ?? address;
}

function nameOf(value: unknown): string | undefined {
  return typeof value === "string" || typeof value === "number" ? String(value) : undefined;
}
