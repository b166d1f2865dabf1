import { StoreKey } from "#common/storeKey.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString } from "#common/text.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { RESOLUTION_NAMES } from "#renderer/base/tables/stream.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** Usage events of the live workbench, and what most of them carry. */

interface UsageEvent {
  readonly event_id?: string;
  readonly page_name?: string;
  readonly btn_name?: string;
  readonly arg1?: string;
  readonly monitor_map_info?: object;
}

interface CurrentLive {
  readonly id: string;
  readonly accountId?: string;
}

const TRACE_PAGE = "Page_Trace_Anchor_Live";
export const ACTIVE_PAGE = "Page_Orvlive_Anchor_Active";
const EVENT_ID = "2101";
const CLIENT_SUFFIX = "workbench";
const PAGE_APPEARS_AFTER = 2000;
const PAGE_SHOWN_FOR = 500;

export const currentLive = () => localStore.get<CurrentLive>(StoreKey.CURRENT_LIVE_DETAIL);
export const loginId = () => localStore.get<string>(StoreKey.LOGIN_ID);

export function sendPureLog(
  { bridge }: StreamSdk,
  event: UsageEvent,
  kind = "PageButtonClicked",
): void {
  try {
    const text = JSON.stringify(event, numbersAsText);
    if (kind === "PageButtonClicked") bridge.YQPageButtonClicked(text);
    else bridge.YQOriginalEvent(text);
  } catch (error) {
    rendererLogger.error("sendPureLog error:", error);
  }
}

/** Collectors of usage events take texts only; what is not known is left out. */
function numbersAsText(_: string, value: unknown): unknown {
  return typeof value === "number" || typeof value === "boolean" ? String(value) : value;
}

/** An event of the engine itself. */
export function sendTrace(
  engine: StreamSdk,
  name: string,
  details: object,
  page = TRACE_PAGE,
): void {
  const event = { event_id: EVENT_ID, page_name: page, arg1: name, monitor_map_info: details };
  sendPureLog(engine, event, "OriginalEvent");
}

export function sendPvLog({ bridge }: StreamSdk, page: string): void {
  const name = `page_${page}`;
  setTimeout(() => {
    bridge.YQPageAppear(name);
    setTimeout(() => bridge.YQPageDisAppear(name), PAGE_SHOWN_FOR);
  }, PAGE_APPEARS_AFTER);
}

export function sendStreamActionLog(
  engine: StreamSdk,
  buttonName: string,
  pageName = "page_ovlive_stream",
  extra: object = { "": "" },
): void {
  try {
    const details = { ...basicLogInfo(engine), ...extra };
    const event = { btn_name: buttonName, page_name: pageName, monitor_map_info: details };
    engine.bridge.YQPageButtonClicked(JSON.stringify(event));
  } catch (error) {
    rendererLogger.error("sendStreamActionLog error:", error);
  }
}

export function basicLogInfo(engine: StreamSdk) {
  const [live, userId] = [currentLive(), loginId()];
  const nickName = localStore.get(StoreKey.LOGIN_NAME);
  const program = {
    version: appInfo.version,
    sdkVersion: engine.version,
    pushFeature: pushFeature(engine),
  };
  const host = { userId, nickName };
  const timeStamp = Date.now();
  if (!live || !userId) return { ...program, ...host, timeStamp };
  const ids = { liveId: live.id, feedId: live.id };
  return { ...program, ...ids, ...host, accountId: live.accountId, timeStamp };
}

/** How the stream is pushed, in one text; empty without stream settings. */
export function pushFeature(engine: StreamSdk): string {
  const stream = engine.getStreamSettings();
  if (Object.keys(stream).length === 0) return "";
  const type = Number(stream["ResolutionType"] ?? Resolution.RESOLUTION_720X1280);
  const protocol = protocolOf(engine);
  return `Win_${appInfo.version}_${protocol}_${RESOLUTION_NAMES[type]}_${CLIENT_SUFFIX}`;
}

function protocolOf(engine: StreamSdk): string {
  return isSameString(engine.getStreamSettings()["UseSelfRtmp"], true) ? "rtmp" : "rtp";
}

/** Milliseconds from the program's start, and those until the engine was there. */
export function sendStartTimes(engine: StreamSdk, appStartCost: number, initCost: number): void {
  const ids = { userId: loginId(), liveId: currentLive()?.id };
  sendTrace(engine, "AppStartCostTime", { costTime: appStartCost, ...ids });
  sendTrace(engine, "AppStartToInitSDKCostTime", { costTime: initCost, ...ids });
  engine.services.logOperation({ eventKey: "start_all/start_and_init_sdk", time: initCost });
}

/** What the machine is, once for a live. */
export function sendPcBasicLog(engine: StreamSdk): void {
  const [live, userId] = [currentLive(), loginId()];
  if (!live || !userId) return;
  const record = {
    userid: userId,
    liveid: live.id,
    platform: pushFeature(engine),
    version: appInfo.version,
    streaming_protocol: protocolOf(engine),
    cpu_info: engine.cpuName,
    ...engine.bridge.GetPCBasicInfo(),
    resolution: engine.getStreamSettings()["ResolutionType"],
    sdk_load_spend_time: String(engine.sdkLoadSpendTime),
  };
  rendererLogger.info("[StreamSdk]basic", record);
  sendTrace(engine, "basic", record);
  sendTrace(engine, "preset", { liveid: live.id, preset: "", encoder: "" });
}
