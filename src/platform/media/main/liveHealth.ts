import { StreamingState } from "#common/streamState.ts";
import { HostNotices, liveSecond } from "#platform/media/main/hostNotices.ts";
import type { Push } from "#platform/media/main/push.ts";
import type { Session } from "#platform/media/main/session.ts";
import { StatisticsReader } from "#platform/media/main/statistics.ts";

/** Measures programme and machine, and tells the host of what his live suffers from. */
export function watchHealth(session: Session, push: Push, dataFolder: string): StatisticsReader {
  let notices = new HostNotices();
  push.on("told", ({ state }) => {
    if (state === StreamingState.STREAMING_STARTING) notices = new HostNotices();
  });
  const statistics = new StatisticsReader(push, dataFolder, (network) => {
    if (network !== session.running.network) session.report({ network });
    if (push.isConnected)
      for (const event of notices.second(liveSecond(session, push.lineShare, statistics.latest)))
        session.tell(event);
  });
  return statistics;
}
