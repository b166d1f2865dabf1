import { textOf } from "#common/text.ts";
import { getMonitorInstance, TrackEventType } from "#telemetry/monitorHolder.ts";

const send = (event: string, fields: object) =>
  getMonitorInstance()?.sendEvent(`zdv_micro_module_${event}`, {
    et: TrackEventType.OTHER,
    ...fields,
  });

/** How the service's pages inside ours load. */
export const microModuleTelemetry = {
  reportMicroModuleLoad: (moduleName: string, urls: readonly string[]) =>
    send("load", { moduleName, urls: JSON.stringify(urls) }),
  reportMicroModuleHandleError: (moduleName: string, isRefresh: boolean, error?: unknown) =>
    send("handle_error", { moduleName, error: textOf(error), isRefresh }),
  reportMicroModuleAutoRefresh: (moduleName: string) => send("auto_refresh", { moduleName }),
  reportMicroModuleRefreshError: (moduleName: string, error?: unknown) =>
    send("refresh_error", { moduleName, error: textOf(error) }),
};
