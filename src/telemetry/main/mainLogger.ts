import { createLogger, type Logger, type LogOutput } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";
import type { ErrorTracker } from "#telemetry/errorTracker.ts";
import { forwardBySwitch } from "#telemetry/logForwarding.ts";

/**
 * The main process's log. Its lines go to a file, the more serious ones to the error tracker too,
 * and all of them while the switch `enableRecordCommonLog` is on. The terminal stays quiet.
 */
export function startMainLog(
  output: LogOutput,
  mainErrorTracker: ErrorTracker,
  { featureSwitchStore }: Stores,
): Logger {
  const mainLogger = createLogger([output]);
  for (const event of ["uncaughtException", "unhandledRejection"] as const)
    process.on(event, (error) => {
      mainLogger.info("[App]Uncaught Exception:", error);
      if (!mainErrorTracker.isOwnFailure(String(error))) mainErrorTracker.logError(error);
    });
  console.log = mainLogger.log;

  forwardBySwitch(mainLogger, featureSwitchStore, (msg) => {
    if (!mainErrorTracker.isOwnFailure(msg)) mainErrorTracker.logCustom({ p1: "logger", msg });
  });
  return mainLogger;
}
