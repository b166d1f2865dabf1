import { MediaPlayState } from "#common/media.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import type { Session } from "#platform/media/main/session.ts";
import { isInSight, type Passing, passingIn } from "#platform/media/programme/passing.ts";
import type { Ending } from "#platform/media/programme/programme.ts";
import { processAlive } from "#platform/system/processes.ts";

const LOOK_EVERY = 250;
/** What is over stays so long: its last picture may still be on its way to the viewers. */
const GOES_AFTER = 1000;
const OVER: readonly MediaPlayState[] = [
  MediaPlayState.STOPPED,
  MediaPlayState.ENDED,
  MediaPlayState.ERROR,
];

/** Takes away what ends by itself, whichever page has brought it and whether that page is still there. */
export function watchEndings(session: Session, desktop: Pick<Desktop, "windowById">): void {
  const watches = new Map<Ending, () => void>();

  /** Returns what ends the watch. */
  function watch({ ending, source }: Passing, end: () => void): () => void {
    if ("after" in ending) {
      const timer = setTimeout(end, ending.after);
      return () => clearTimeout(timer);
    }
    if ("page" in ending) {
      const window = desktop.windowById(ending.page);
      if (!window) queueMicrotask(end);
      const happenings = ["crashed", "entered", "closed"] as const;
      for (const happening of happenings) window?.once(happening, end);
      return () => {
        for (const happening of happenings) window?.off(happening, end);
      };
    }
    const isOver = () => {
      if ("process" in ending) return !processAlive(ending.process);
      const { programme, running } = session;
      const { media = MediaPlayState.NONE } = running.sources[source ?? ""] ?? {};
      return source === undefined || !isInSight(programme, source) || OVER.includes(media);
    };
    let left = GOES_AFTER;
    const looks = setInterval(() => {
      left = isOver() ? left - LOOK_EVERY : GOES_AFTER;
      if (left <= 0) end();
    }, LOOK_EVERY);
    return () => clearInterval(looks);
  }

  session.onChange(() => {
    const passing = passingIn(session.programme);
    for (const [ending, stop] of watches)
      if (!passing.some((each) => each.ending === ending)) {
        watches.delete(ending);
        stop();
      }
    for (const each of passing) {
      const { ending } = each;
      if (watches.has(ending)) continue;
      const end = () => {
        const now = passingIn(session.programme).find((other) => other.ending === ending);
        if (now) session.apply(now.commands);
      };
      watches.set(ending, watch(each, end));
    }
  });
}
