import { setTimeout as sleep } from "node:timers/promises";

import type { Session } from "#platform/desktop/main/chromium.ts";

const ANSWERED_WITHIN = 10_000;

/** Chromium answers the question only in a trace, and makes one at a time. */
let tracing: Promise<unknown> = Promise.resolve();

/** Of the session's page, or of a frame in it. */
export function processIdOf(session: Session, frame?: string): Promise<number | undefined> {
  const answer = tracing.then(() =>
    // the page may go in the middle, and the next question must not wait for it
    Promise.race([
      trace(session, frame).catch(() => undefined),
      sleep(ANSWERED_WITHIN, undefined, { ref: false }),
    ]),
  );
  tracing = answer;
  return answer;
}

interface StartEvent {
  name: string;
  args?: {
    data?: { frames?: { frame: string; processId: number; isOutermostMainFrame?: boolean }[] };
  };
}

async function trace(session: Session, frame?: string): Promise<number | undefined> {
  const events: StartEvent[] = [];
  const end = session.on("Tracing.dataCollected", ({ value }) => {
    events.push(...(value as StartEvent[]));
  });
  const complete = session.once("Tracing.tracingComplete");
  await session.send("Tracing.start", {
    transferMode: "ReportEvents",
    traceConfig: {
      recordMode: "recordUntilFull",
      includedCategories: ["disabled-by-default-devtools.timeline"],
      excludedCategories: ["*"],
    },
  });
  await session.send("Tracing.end");
  await complete;
  end();
  const start = events.find(({ name }) => name === "TracingStartedInBrowser");
  return start?.args?.data?.frames?.find((each) =>
    frame ? each.frame === frame : each.isOutermostMainFrame,
  )?.processId;
}
