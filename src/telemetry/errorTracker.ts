import { settings } from "#common/config/settings.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { isSameString, textOf } from "#common/text/textForm.ts";
import { createRecordSender } from "#telemetry/recordSender.ts";

/**
 * Sends errors and forwarded log lines to the error tracking service. It never raises an error of
 * its own: a record that cannot be delivered is lost.
 */
export interface ErrorTracker {
  /** The error or, where there was none to be had, that one happened. */
  logError(error?: unknown): void;
  logCustom(record: { p1: string; msg: string }): void;
  /** One page view. */
  logPv(): void;
  /** Fields laid over those of every later record. */
  setConfig(fields: Record<string, string>): void;
  /** Starts anew: what `setConfig` set is forgotten, and nothing under way is waited for. */
  reinstall(): void;
  /** An error about the tracker's own upload: told to the tracker, it would make the next one. */
  isOwnFailure(text: string): boolean;
}

/** `store` is the default store. What changes during a run is read when a record is sent. */
export function createErrorTracker(store: { get(key: string): unknown }): ErrorTracker {
  const text = (key: string) => textOf(store.get(key));
  const stranger = crypto.randomUUID();
  const fixed = {
    pid: settings.errorTrackerProject,
    env: text(StoreKey.LIVE_ANCHOR_ENV) === "pre" ? "daily" : "prod",
    os: text(StoreKey.APP_PLATFORM),
    c1: isSameString(store.get(StoreKey.IS_QST_NET), true) ? "inner" : "outer",
  };
  let config: Record<string, string> = {};
  let post = createRecordSender(settings.errorTrackerAddress);

  function send(record: Record<string, string>): void {
    post({
      ...fixed,
      ...record,
      time: Date.now(),
      version: text(StoreKey.APP_VERSION),
      uid: text(StoreKey.LOGIN_ID) || stranger,
      username: text(StoreKey.LOGIN_NAME),
      ...config,
    });
  }

  return {
    logError(error) {
      const { message, stack } =
        error instanceof Error ? error : { message: textOf(error), stack: undefined };
      send({ type: "error", msg: message, stack: stack ?? "" });
    },
    logCustom: (record) => send({ type: "custom", ...record }),
    logPv: () => send({ type: "pv" }),
    setConfig(fields) {
      config = { ...config, ...fields };
    },
    reinstall() {
      config = {};
      post = createRecordSender(settings.errorTrackerAddress);
    },
    isOwnFailure: (about) => about.includes(settings.errorTrackerAddress),
  };
}
