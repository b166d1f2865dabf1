import type { PageCover } from "#platform/desktop/protocol.ts";

const MARK = "data-over-page";

/**
 * On everything that asks the host or opens over the page: while one is there the windows over this one step aside
 * for it. What only tells something, or may come while he writes elsewhere, goes without.
 */
export const OVER_PAGE = { [MARK]: "asks" } as const;
/** On what takes the page's place for a while. What the host opens from there comes before it. */
export const IN_PLACE_OF_PAGE = { [MARK]: "stays" } as const;

/** For what is no component. */
export const markOverPage = (element: Element): void => element.setAttribute(MARK, "asks");

export function pageCover(): PageCover {
  const covers: readonly PageCover[] = ["asks", "stays"];
  return covers.find((cover) => document.querySelector(`[${MARK}=${cover}]`)) ?? "none";
}
