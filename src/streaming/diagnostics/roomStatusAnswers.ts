import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { handOverExceptions } from "#streaming/diagnostics/duringLiveDetect.ts";
import { runExceptionAction } from "#streaming/diagnostics/exceptionActions.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { roomStatus } from "#windows/roomStatus.ts";

/** Whether the window with the figures is there and listens. */
let isWindowOpen = false;

const streamSdk = () => rootStore().streaming.streamSdk;

export const roomStatusAnswers = answersTo(roomStatus, {
  says: {
    RUN_BEFORE_LIVE_DETECT: ([task]) => streamSdk()?.StartBeforeLiveDetect(task),
    STOP_BEFORE_LIVE_DETECT: () => streamSdk()?.StopBeforeLiveDetect(),
    [WindowEvent.EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY]({ open }, { id }) {
      isWindowOpen = open;
      handOverExceptions(open, id);
      tellFigures();
    },
    [WindowEvent.EVENT_CALL_DETECT_ACTION]: ({ actionType, args }) =>
      runExceptionAction(actionType, args),
  },
  asks: { BEFORE_LIVE_DETECT_OPTIMIZE: (finding) => execOptimizeAction(finding) },
});

/** The newest figures, to the window while it is open. */
export function tellFigures(): void {
  const figures = streamSdk()?.roomStatus;
  if (!figures || !isWindowOpen) return;
  const { performanceControlList, hotStreamIsMain } = rootStore().streaming;
  tellWindow(roomStatus, IpcChannel.EVENT_UPDATE_ROOM_STATUS, {
    newStatus: {
      ...figures,
      performanceControlInfo: JSON.stringify(performanceControlList),
      hotStreamIsMain,
    },
  });
}
