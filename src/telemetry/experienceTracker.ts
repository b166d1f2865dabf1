import { isPreEnvironment } from "#common/config/environment.ts";
import { settings } from "#common/config/settings.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import type { LocalStore } from "#common/stores/stores.ts";
import { textOf } from "#common/text/textForm.ts";
import { createRecordSender } from "#telemetry/recordSender.ts";

/** Tells the service what is used and how it goes. Callers neither wait nor hear of a failure. */
export interface ExperienceTracker {
  /** `et` names the kind of event; the other fields are sent by their order, at most ten. */
  sendEvent(name: string, fields?: Readonly<Record<string, unknown>>): void;
  sendJsError(error: unknown): void;
}

const MOST_FIELDS = 10;

export function createExperienceTracker(localStore: LocalStore): ExperienceTracker {
  const send = createRecordSender(settings.experienceTrackerAddress);
  const common = {
    pid: settings.experienceTrackerProject,
    env: isPreEnvironment(localStore) ? "pre" : "prod",
    uid: textOf(localStore.get(StoreKey.LOGIN_ID)),
    version: textOf(localStore.get(StoreKey.APP_VERSION)),
    dim1: textOf(localStore.get(StoreKey.HOT_STREAM_IS_MAIN_STR)),
  };
  return {
    sendEvent: (name, fields = {}) =>
      send({ ...common, ts: Date.now(), type: "event", p1: name, ...numbered(fields) }),
    sendJsError: (error) =>
      send({ ...common, ts: Date.now(), type: "js_error", msg: textOf(error) }),
  };
}

/** The service knows fields by number only. */
function numbered({ et, ...fields }: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const values = Object.values(fields).slice(0, MOST_FIELDS);
  const entries = values.map((value, index) => [`c${index + 1}`, value] as const);
  return { ...Object.fromEntries(entries), p4: et ?? (values.length > 0 ? "OTHER" : "CLK") };
}
