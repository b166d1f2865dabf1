import { IpcChannel } from "#common/ipcChannel.ts";
import { askMain, hearMain } from "#renderer/base/mainProcess.ts";
import { keepPanelLook } from "#renderer/base/panelSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { commentPanel } from "#windows/livePanels.ts";

/** What a panel says once the host has moved it into a window of its own. */
export const panelAnswers = answersTo(commentPanel, {
  says: {
    [IpcChannel.OPEN_WINDOW]: ({ windowType }) => movedPanels.moveOut(windowType),
    [IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING]: ({ windowType, params }) =>
      keepPanelLook(windowType, params),
  },
  meanwhile: {
    [IpcChannel.OPEN_WINDOW]: "done",
    [IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING]: "done",
  },
});

/** A page that comes after a lost one finds its panels where the host has put them. Returns what ends it. */
export function takePanelsBack(): () => void {
  for (const type of movedPanels.types)
    askMain(IpcChannel.GET_WINDOW_HANDLE, { type }).then(
      (window) => window !== undefined && movedPanels.moveOut(type),
      (error: unknown) => rendererLogger.info("[panels]no answer", type, error),
    );
  return hearMain(IpcChannel.CLOSE_WINDOW, ({ type }) => movedPanels.takeBack(type));
}
