import type { PageCover } from "#platform/desktop/protocol.ts";

const MARK = "data-over-page";

/**
 * On everything that asks the host or opens over the page: a window that covers it steps aside as long as it is
 * there. What only tells something, or may come while he writes elsewhere, goes without.
 */
export const OVER_PAGE = { [MARK]: "asks" } as const;
/** On menus and lists: the same, and the host has opened them himself, so that they interrupt nothing. */
export const OPENED_OVER_PAGE = { [MARK]: "opened" } as const;
/** On what takes the page's place for a while. What the host opens from there comes before it. */
export const IN_PLACE_OF_PAGE = { [MARK]: "stays" } as const;

/** For what is no component. */
export const markOverPage = (element: Element): void => element.setAttribute(MARK, "asks");

export const findCovers = (): readonly Element[] => [...document.querySelectorAll(`[${MARK}]`)];

export const isQuestion = (cover: Element): boolean => cover.getAttribute(MARK) === "asks";

export function describeCovers(covers: readonly Element[]): PageCover {
  const asks = covers.some((cover) => cover.getAttribute(MARK) !== "stays");
  const areas = covers.map((cover) => {
    const { x, y, width, height } = cover.getBoundingClientRect();
    return { x, y, width, height };
  });
  return { kind: asks ? "asks" : covers.length > 0 ? "stays" : "none", areas };
}
