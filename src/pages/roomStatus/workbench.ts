/*
 * Binds the workbench connection and the click marks to the room status window.
 */
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { roomStatus } from "#windows/roomStatus.ts";

export const workbench = workbenchOf(roomStatus);
export const marks = clickLog(roomStatus.type);
