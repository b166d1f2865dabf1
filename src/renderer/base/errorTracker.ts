import { localStore } from "#renderer/base/stores.ts";
import { createErrorTracker } from "#telemetry/errorTracker.ts";
import { createVexoMonitor } from "#telemetry/page/createVexoMonitor.ts";

const tracker = createErrorTracker(localStore, (config) =>
  // the page's log hears of uncaught errors: told by both, each would arrive twice
  createVexoMonitor({ ...config, errorEnable: false, singleton: false }),
);

/** Reports this page's failures to the error tracking service, each with version, user and system. */
export const errorTracker = {
  logError: tracker.logError,
  /** A log line. */
  logCustom: (text: string) => tracker.logCustom({ p1: "logger", msg: text }),
  isOwnFailure: tracker.isOwnFailure,
  reinstall: tracker.reinstall,
};
