import { generateRandomId } from "#telemetry/monitor/ids.ts";
import {
  getSendInfo,
  type LogRecord,
  type MonitorConfig,
  type PipeCall,
  toQueryParams,
  VexoCore,
} from "#telemetry/monitor/vexoCore.ts";
import { sendOrWait } from "#telemetry/page/patientBeacon.ts";
import { TraceJSErrorPlugin, type TraceOptions } from "#telemetry/page/traceJsErrorPlugin.ts";

export interface PageMonitorConfig extends MonitorConfig, TraceOptions {
  /** By a request of its own that outlives the page; else by a picture's address. */
  useSendBeacon?: boolean;
  /** Tell of uncaught errors. */
  errorEnable?: boolean;
  /** One monitor for all who ask in this page. */
  singleton?: boolean;
}

const SDK_VERSION = "1.3.18";
const UID_COOKIE = "vexo_uid";
const UID_LASTS = 180 * 24 * 60 * 60;

let shared: VexoCore | undefined;

/** The monitor of a page; `install` starts it. */
export function createVexoMonitor(
  given: PageMonitorConfig = {},
  pipe: PipeCall | readonly PipeCall[] = [],
): VexoCore {
  const config = {
    useSendBeacon: true,
    errorEnable: true,
    ignoreErrors: [],
    enableAllRejection: false,
    singleton: true,
    ...given,
  };
  const { ignoreErrors, enableAllRejection } = config;
  if (config.errorEnable)
    (config.plugins ??= []).push([TraceJSErrorPlugin, { ignoreErrors, enableAllRejection }]);
  if (config.singleton && shared) return shared;
  const monitor = new VexoCore(config, pipe);
  if (config.singleton) shared = monitor;

  const isBeaconed = config.useSendBeacon && "sendBeacon" in navigator;
  monitor.getUidFromCookie = uidFromCookie;
  monitor.send = (record) => {
    record["sdk_version"] = SDK_VERSION;
    const { TALLYX_URL: address } = getSendInfo(record["type"], config.tallyxUrl);
    if (isBeaconed) sendOrWait(address, beaconBody(record));
    else new Image().src = `${address}?${toQueryParams(record)}`;
  };
  return monitor;
}

function beaconBody(record: LogRecord): string {
  return JSON.stringify({ gmkey: "OTHER", gokey: toQueryParams(record, true), logtype: "2" });
}

function uidFromCookie(): string {
  try {
    const [, known] = new RegExp(`(?:^|; )${UID_COOKIE}=([^;]*)`).exec(document.cookie) ?? [];
    if (known) return known;
    const uid = String(generateRandomId());
    document.cookie = `${UID_COOKIE}=${uid}; max-age=${UID_LASTS}; path=/`;
    return uid;
  } catch {
    return "";
  }
}
