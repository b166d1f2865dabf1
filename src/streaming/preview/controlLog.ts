import { clickLog } from "#renderer/ui/clickLog.ts";

/** The labels of what stands over and under the pictures, for the page's analytics. */
export const controlLog = (id: string, text?: string) =>
  clickLog("streaming")(`PREVIEW_CONTROL_CONTAINER_ID__${id}`, text && id, text);
