const MARK = "data-over-page";

/**
 * On everything that asks the host or opens over the page: while one is there the windows over this one step aside
 * for it. What only tells something, or may come while he writes elsewhere, goes without.
 */
export const OVER_PAGE = { [MARK]: true } as const;

/** For what is no component. */
export const markOverPage = (element: Element): void => element.setAttribute(MARK, "true");

export const isPageCovered = (): boolean => document.querySelector(`[${MARK}]`) !== null;
