import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** What a start leaves for what follows it, reports above all. Times in milliseconds since 1970; -1 when there is none. */
export const startReports = {
  pushStartTime: -1,
  /** When the engine was lost that a new one takes the place of. */
  reloadStartStreamStartTime: -1,
  /** The service has been asked, or has said, whether it has the stream. */
  hasReportLiveStreamSuccess: false,
  /** When the host went on with a paused live. */
  continueTime: -1,
  /** A person takes over from a digital host. */
  isMixedLive: false,
};

/** How long viewers have waited for their first picture. */
export function reportStartTime(): void {
  const { streaming, user } = rootStore();
  const isReload = startReports.pushStartTime < 0;
  const start = isReload ? startReports.reloadStartStreamStartTime : startReports.pushStartTime;
  if (start < 0) return; // of a page before this one
  sendTrace(startedEngine(), isReload ? "ReloadStartStreamCostTime" : "StartStreamCostTime", {
    costTime: Date.now() - start,
    userId: user.userId,
    liveId: streaming.currentLiveDetail?.id,
  });
  startReports.pushStartTime = -1;
  startReports.reloadStartStreamStartTime = -1;
}
