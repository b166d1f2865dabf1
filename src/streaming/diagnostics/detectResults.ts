import { DetectMode } from "#common/diagnosis.ts";
import { WindowEvent } from "#common/ipcChannel.ts";
import { isSameString, textOf } from "#common/text.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { readResult } from "#streaming/diagnostics/beforeLiveDetect.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { assistant } from "#windows/assistant.ts";
import { roomStatus } from "#windows/roomStatus.ts";

/** Who has asked; all other findings are the workbench's own. */
const askers: Partial<Record<string, typeof roomStatus | typeof assistant>> = {
  [DetectMode.DEFAULT]: roomStatus,
  [DetectMode.COPILOT]: assistant,
};

/** Hands what the engine has found before a live to the window that asked. Returns what ends it. */
export function relayDetectResults(): () => void {
  return beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
    const data = readResult(found);
    const asker = data && askers[textOf(data.detectMode ?? DetectMode.DEFAULT)];
    if (!asker) return;
    if (isSameString(data.isEnd, true)) startedEngine().StopBeforeLiveDetect();
    tellWindow(asker, WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT, { data });
  });
}
