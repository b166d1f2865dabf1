import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { onStandstill } from "#platform/media/client/standstill.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { streamWords } from "#streaming/state/streamWords.ts";

/** In milliseconds. */
const ANSWERS_WITHIN = 2000;
/** Shorter ones nobody remembers. */
const WORTH_TELLING = 2000;
/** He may look at his viewers just then. */
const READ_WITHIN = 30;

/**
 * The main process sends the stream, and nobody can take its place: while it stands still viewers see nothing
 * new. Only this page can tell the host, and afterwards what they have missed. Returns what ends the watch.
 */
export function watchStandstill(): () => void {
  let isStill = false;
  let isTold = false;
  let late: ReturnType<typeof setTimeout> | undefined;
  const tell = () => {
    // where the line is the trouble he knows it already
    if (!isStill || !onAir.isSeen || onAir.isInterrupted) return;
    isTold = onAir.isMainStill = true;
  };
  const takeBack = () => {
    isTold = onAir.isMainStill = false;
  };
  const end = onStandstill(({ isOver, milliseconds }) => {
    isStill = !isOver;
    if (isStill) {
      // who answers on another road sends the stream, too
      const asked = (late = setTimeout(tell, ANSWERS_WITHIN));
      const answered = () => clearTimeout(asked);
      askMain(IpcChannel.GET_WINDOW_HANDLE, { type: WindowType.STREAMING }).then(
        answered,
        answered,
      );
      return;
    }
    // while the machine sleeps nobody can tell him
    const isNews = isTold || (onAir.isSeen && !onAir.isInterrupted);
    if (isTold) takeBack();
    if (!isNews || milliseconds < WORTH_TELLING) return;
    const seconds = Math.round(milliseconds / 1000);
    rendererLogger.warn("[standstill]", seconds);
    const { viewers } = streamWords();
    const text = `程序停顿了约${seconds}秒，期间${viewers}看不到新的画面，现已恢复`;
    toast.warning(text, { ...PUSH_NOTICE, seconds: READ_WITHIN });
  });
  return () => {
    end();
    clearTimeout(late);
    if (isTold) takeBack(); // the next engine knows nothing of it, and would never say that it is over
  };
}
