import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { LogRecord, MonitorConfig, VexoCore } from "#telemetry/monitor/vexoCore.ts";

/**
 * Sends errors and forwarded log lines to the error tracking service. It never raises an error of
 * its own.
 */
export interface ErrorTracker {
  /** The error or, where there was none to be had, that one happened. */
  logError(error?: unknown): void;
  logCustom(record: { p1: string; msg: string }): void;
  /** One page view. */
  logPv(): void;
  /** Fields of every later record. */
  setConfig(fields: Record<string, string>): void;
  /** Starts anew with another monitor. */
  reinstall(): void;
  /** An error about the tracker's own upload: told to the tracker, it would make the next one. */
  isOwnFailure(text: string): boolean;
}

/**
 * `store` is the default store. Who is signed in and which version runs is read when a record is
 * sent. Pages and processes make their monitors differently.
 */
export function createErrorTracker(
  store: { get(key: string): unknown },
  createMonitor: (config: MonitorConfig) => VexoCore,
): ErrorTracker {
  const text = (key: string) => textOf(store.get(key));
  const stranger = crypto.randomUUID();
  const os = text(StoreKey.APP_PLATFORM);
  const c1 = isSameString(store.get(StoreKey.IS_QST_NET), true) ? "inner" : "outer";

  function install(): VexoCore {
    const monitor = createMonitor({
      pid: settings.errorTrackerProject,
      env: text(StoreKey.LIVE_ANCHOR_ENV) === "pre" ? "daily" : "prod",
    });
    monitor.install();
    monitor.before("send", (record) => {
      Object.assign(record as LogRecord, {
        version: text(StoreKey.APP_VERSION),
        uid: text(StoreKey.LOGIN_ID) || stranger,
        username: text(StoreKey.LOGIN_NAME),
        os,
        c1,
      });
    });
    return monitor;
  }

  let monitor = install();
  return {
    logError: (error) => monitor.logError(error),
    logCustom: (record) => monitor.logCustom(record),
    logPv: () => monitor.logPv(),
    setConfig: (fields) => monitor.setConfig(fields),
    reinstall() {
      monitor.uninstall();
      monitor = install();
    },
    isOwnFailure: (about) => about.includes(settings.errorTrackerAddress),
  };
}
