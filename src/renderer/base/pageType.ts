import type { WindowType } from "#common/windowType.ts";

/** The type of this page's window, by which its address names it. */
export const pageType = location.pathname.replaceAll(/^\/|\.html$/g, "") as WindowType;
