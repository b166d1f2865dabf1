import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { performanceControlList } from "#streaming/diagnostics/degrade/performanceControl.ts";
import { handOverExceptions } from "#streaming/diagnostics/duringLiveDetect.ts";
import { runExceptionAction } from "#streaming/diagnostics/exceptionActions.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { roomStatus } from "#windows/roomStatus.ts";

export const roomStatusAnswers = answersTo(roomStatus, {
  says: {
    RUN_BEFORE_LIVE_DETECT: ([task]) => startedEngine().StartBeforeLiveDetect(task),
    STOP_BEFORE_LIVE_DETECT: () => startedEngine().StopBeforeLiveDetect(),
    [WindowEvent.EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY]: ({ open }, { id }) =>
      handOverExceptions(open, id),
    [WindowEvent.EVENT_CALL_DETECT_ACTION]: ({ actionType, args }) =>
      runExceptionAction(actionType, args),
  },
  asks: { BEFORE_LIVE_DETECT_OPTIMIZE: (finding) => execOptimizeAction(finding) },
  meanwhile: {
    [WindowEvent.EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY]: "done",
    RUN_BEFORE_LIVE_DETECT: "kept",
    STOP_BEFORE_LIVE_DETECT: "kept",
  },
});

/** The window says only once that it listens: a page that comes after a lost one finds it by itself. */
export function takeRoomStatusBack(): void {
  askMain(IpcChannel.GET_WINDOW_HANDLE, { type: roomStatus.type }).then(
    (window) => window !== undefined && handOverExceptions(true, window),
    (error: unknown) => rendererLogger.info("[room-status]no answer", error),
  );
}

export const shownRoomStatus = shownIn(roomStatus, {
  [IpcChannel.EVENT_UPDATE_ROOM_STATUS]() {
    const { streamSdk, hotStreamIsMain } = rootStore().streaming;
    const figures = streamSdk?.roomStatus;
    const performanceControlInfo = JSON.stringify(performanceControlList);
    if (!figures) return undefined;
    return { newStatus: { ...onAir.seen(figures), performanceControlInfo, hotStreamIsMain } };
  },
});
