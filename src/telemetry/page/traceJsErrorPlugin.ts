import { textOf } from "#common/text.ts";
import type { MonitorPlugin } from "#telemetry/monitor/vexoCore.ts";
import {
  checkAutoError,
  decode,
  ignoreByRule,
  type IgnoreRule,
} from "#telemetry/page/vexoErrorUtils.ts";

export interface TraceOptions {
  ignoreErrors?: IgnoreRule | readonly IgnoreRule[];
  /** Report every promise that nobody waited for, not only the script's own errors. */
  enableAllRejection?: boolean;
}

/** Tells the monitor of the page's uncaught errors. What it returns ends that. */
export const TraceJSErrorPlugin: MonitorPlugin = (monitor, options) => {
  const { ignoreErrors = [], enableAllRejection = false } = options as TraceOptions;
  const isIgnored = (message: string, event: Event) =>
    Array.isArray(ignoreErrors) &&
    (ignoreByRule(message, event, ignoreErrors) ||
      ignoreByRule(decode(message), event, ignoreErrors));

  const onError = (event: ErrorEvent) => {
    const { message, filename, lineno, colno } = event;
    // a picture or script that did not load
    if (event.target instanceof Element && !message && !filename && !lineno && !colno) return;
    if (!isIgnored(message, event)) monitor.logError(event);
  };
  const onRejection = (event: PromiseRejectionEvent) => {
    const reason: unknown = event.reason;
    const message = textOf((reason as Error | undefined)?.message ?? reason);
    if (isIgnored(message, event)) return;
    if (enableAllRejection)
      monitor.logError(typeof reason === "object" && reason ? event : message);
    else if (reason instanceof Error && checkAutoError(reason)) monitor.logError(event);
  };
  addEventListener("error", onError);
  addEventListener("unhandledrejection", onRejection);
  return [
    () => removeEventListener("error", onError),
    () => removeEventListener("unhandledrejection", onRejection),
  ];
};
