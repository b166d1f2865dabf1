import type { HookRequest } from "#telemetry/tracker/oqmTracker.ts";
import type { OqtCore } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

export interface GatewayCallOptions {
  disable_send_on_success?: boolean;
  /** The service's gateway library is left as it is: our own client asks for the hook. */
  disableHookVgate?: boolean;
  /** Whether a call of that name or address is none of the service's interest. */
  ignore?: (address: string) => boolean;
}

interface Report extends Fields {
  /** The call's name or address. */
  api: string;
  success: boolean;
}

/** Tells of calls to the gateway: which, how long, how it ended. Never what was asked or answered. */
export function gatewayCallPlugin(core: OqtCore, options: GatewayCallOptions = {}) {
  const sendApi = (report: Fields): void => {
    const { api = "", success } = report as Partial<Report>;
    if (success && options.disable_send_on_success) return;
    if (options.ignore?.(api)) return;
    core.log("api", report);
  };
  const hookVgateRequest: HookRequest =
    (request) =>
    async (...params) => {
      const began = performance.now();
      const { api = "" } = (params[0] ?? {}) as { api?: string };
      const report = (outcome: unknown, success: boolean) => {
        const { ret, traceId } = (outcome ?? {}) as { ret?: readonly string[]; traceId?: string };
        const time = Math.round(performance.now() - began);
        sendApi({ api, success, code: ret?.[0], time, traceId });
      };
      try {
        const answer = await request(...params);
        report(answer, true);
        return answer;
      } catch (failure) {
        report(failure, false);
        throw failure;
      }
    };
  return { sendApi, hookVgateRequest };
}
