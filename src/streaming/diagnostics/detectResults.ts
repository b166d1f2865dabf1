import { DetectMode } from "#common/diagnosis.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { readResult } from "#streaming/diagnostics/beforeLiveDetect.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Who has asked; all other findings are the workbench's own. */
const askers: Partial<Record<string, WindowType>> = {
  [DetectMode.DEFAULT]: WindowType.ROOM_STATUS_DETAIL,
  [DetectMode.COPILOT]: WindowType.AI_COPILOT,
};

/** Hands what the engine has found before a live to the window that asked. Returns what ends it. */
export function relayDetectResults(): () => void {
  return beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
    const data = readResult(found);
    const targetType = data && askers[textOf(data.detectMode ?? DetectMode.DEFAULT)];
    if (!targetType) return;
    if (isSameString(data.isEnd, true)) rootStore().streaming.streamSdk?.StopBeforeLiveDetect();
    const event = WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT;
    shell.post(IpcChannel.SEND_TO_WINDOW_BY_TYPE, { targetType, event, payload: { data } });
  });
}
