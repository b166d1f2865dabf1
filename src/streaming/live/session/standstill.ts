import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { liveSession } from "#streaming/state/liveSession.ts";

const ASK_EVERY = 1000;
/** In milliseconds: a busy machine answers later than an idle one. */
const SILENCE = 4000;
const NOTICE = "standstill";

/**
 * The main process sends the stream, and nobody can take its place: while it stands still viewers see nothing
 * new. Only this page can tell the host, and afterwards what they have missed. Returns what ends the watch.
 */
export function watchStandstill(streamSdk: StreamSdk): () => void {
  /** When the open question was asked. */
  let asked: number | undefined;
  let looked = performance.now();
  let isTold = false;
  const answered = () => {
    const seconds = Math.round((performance.now() - (asked ?? 0)) / 1000);
    asked = undefined;
    if (!isTold) return;
    isTold = false;
    liveSession.isInterrupted = false;
    toast.close(NOTICE);
    rendererLogger.warn("[standstill]", seconds);
    void confirm({
      content: `程序停顿了约${seconds}秒，期间观众看不到新的画面，现已恢复`,
      okText: "我知道了",
    });
  };
  const timer = setInterval(() => {
    const now = performance.now();
    const pause = now - looked - ASK_EVERY;
    looked = now;
    if (asked === undefined) {
      asked = now;
      const type = WindowType.STREAMING;
      shell.call(IpcChannel.GET_WINDOW_HANDLE, { type }).then(answered, answered);
      return;
    }
    if (pause > ASK_EVERY) asked += pause; // this page itself was held up: the answer may be here
    if (isTold || now - asked < SILENCE || !streamSdk.checkIsStreaming()) return;
    isTold = true;
    liveSession.isInterrupted = true;
    toast.error("程序没有响应，观众暂时看不到新的画面，请稍候", { key: NOTICE, seconds: 0 });
  }, ASK_EVERY);
  return () => clearInterval(timer);
}
