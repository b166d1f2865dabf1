import { clickLog } from "#renderer/ui/clickLog.ts";

/** Labels of this window's controls. */
export const logged = clickLog("source-edit");
