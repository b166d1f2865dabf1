/*
 * Opens help pages outside the program by joining a path to the documents address, hence the
 * leading slashes.
 */
import { settings } from "#common/settings.ts";
import { openExternal } from "#renderer/base/openExternal.ts";

/** Pages of the program's documents. */
export const HelpPage = {
  RESOLUTION_1080: "/qzrh/help/yhn2bhg0mhkcwmxc",
  PURE_FLOW: "/qzrh/help/pure-flow",
} as const;

export const openHelp = (page: (typeof HelpPage)[keyof typeof HelpPage]) =>
  openExternal(settings.documentsAddress + page);
