import { createLogger, lineText, type LogOutput } from "#common/logger.ts";
import { PageLogChannel } from "#common/mainChannels.ts";
import { errorTracker } from "#renderer/base/errorTracker.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { forwardBySwitch } from "#telemetry/logForwarding.ts";

/**
 * The page's log. Lines go to the page's log file, in a development build to the console instead;
 * errors also to main's log. Warnings and errors reach the error tracker, information too while the
 * switch `enableRecordCommonLog` is on. Uncaught errors of the page are caught here.
 */
const toMain = (channel: PageLogChannel): LogOutput["write"] => {
  return (level, values) => tellMain(channel, level, lineText(values));
};
const consoleLog = console.log;
const inConsole = { error: "error", warn: "warn", info: "info" } as const;

export const rendererLogger = createLogger([
  import.meta.env.DEV
    ? {
        level: "silly",
        write: (level, values) => console[inConsole[level as "info"] ?? "debug"](...values),
      }
    : { level: "info", write: toMain(PageLogChannel.FILE) },
  { level: "error", write: toMain(PageLogChannel.MAIN) },
]);

/** No fault: an observer hears of a size in the next frame, of a `<video>` the browser's own does. */
const LATE_OBSERVER = "ResizeObserver loop";

addEventListener("error", ({ error, message }) => {
  if (!message.startsWith(LATE_OBSERVER)) caught(error, message);
});
addEventListener("unhandledrejection", ({ reason }) => caught(reason));

function caught(error: unknown, message?: string): void {
  if (!errorTracker.isOwnFailure(`${message} ${String(error)}`)) errorTracker.logError(error);
  rendererLogger.error(error ?? message);
}

if (!import.meta.env.DEV)
  console.log = (...values: unknown[]) => {
    consoleLog(...values); // nobody sees it but who opens the developer tools
    rendererLogger.info(...values);
  };

forwardBySwitch(rendererLogger, featureSwitchStore, (text) => {
  if (!errorTracker.isOwnFailure(text)) errorTracker.logCustom(text);
});
