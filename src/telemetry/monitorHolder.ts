import type { Stores } from "#common/openStores.ts";
import { OqmConfigSync } from "#telemetry/tracker/oqmConfigSync.ts";
import { type OqmTracker, TrackEventType } from "#telemetry/tracker/oqmTracker.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

export { TrackEventType };

/** Holds this process's tracker once it has been set up; without one nothing is sent. */
let held: OqmConfigSync | undefined;

export function initMonitorHolder(tracker: OqmTracker, store: Stores["oqmConfigStore"]): void {
  held = new OqmConfigSync(tracker, { store });
}

export const getMonitorInstance = (): OqmTracker | undefined => held?.oqmInstance;

export const monitorHolder = {
  get monitor() {
    return getMonitorInstance();
  },
  /** What the later events of all processes carry. */
  setOqmConfig: (config: Fields) => held?.setOqmConfig(config),
};

/** Why a login in the web form did not become one here. */
export function reportLoginFail(fail: {
  pageId: string;
  type: string;
  isLoginSuccess?: boolean;
  redirectUrl?: string;
}): void {
  const { pageId, type, isLoginSuccess, redirectUrl = "" } = fail;
  getMonitorInstance()?.sendEvent("zdv_login_fail", {
    et: TrackEventType.OTHER,
    pageId,
    type,
    isLoginSuccess,
    redirectUrl,
  });
}
