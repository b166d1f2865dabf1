import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  handOverExceptions,
  hasRoomStatusWindow,
} from "#streaming/diagnostics/duringLiveDetect.ts";
import { runExceptionAction } from "#streaming/diagnostics/exceptionActions.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { roomStatus } from "#windows/roomStatus.ts";

const streamSdk = () => rootStore().streaming.streamSdk;

export const roomStatusAnswers = answersTo(roomStatus, {
  says: {
    RUN_BEFORE_LIVE_DETECT: ([task]) => streamSdk()?.StartBeforeLiveDetect(task),
    STOP_BEFORE_LIVE_DETECT: () => streamSdk()?.StopBeforeLiveDetect(),
    [WindowEvent.EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY]: ({ open }, { id }) => serve(open, id),
    [WindowEvent.EVENT_CALL_DETECT_ACTION]: ({ actionType, args }) =>
      runExceptionAction(actionType, args),
  },
  asks: { BEFORE_LIVE_DETECT_OPTIMIZE: (finding) => execOptimizeAction(finding) },
});

function serve(isOpen: boolean, window: number): void {
  handOverExceptions(isOpen, window);
  tellFigures();
}

/** The window says only once that it listens: a page that comes after a lost one finds it by itself. */
export function takeRoomStatusBack(): void {
  shell.call(IpcChannel.GET_WINDOW_HANDLE, { type: roomStatus.type }).then(
    (window) => typeof window === "number" && serve(true, window),
    (error: unknown) => rendererLogger.info("[room-status]no answer", error),
  );
}

/** The newest figures, to the window while it is open. */
export function tellFigures(): void {
  const figures = streamSdk()?.roomStatus;
  if (!figures || !hasRoomStatusWindow()) return;
  const { performanceControlList, hotStreamIsMain } = rootStore().streaming;
  tellWindow(roomStatus, IpcChannel.EVENT_UPDATE_ROOM_STATUS, {
    newStatus: {
      ...figures,
      performanceControlInfo: JSON.stringify(performanceControlList),
      hotStreamIsMain,
    },
  });
}
