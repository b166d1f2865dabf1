/*
 * Builds usage events of the live workbench and hands them as JSON texts to the engine's bridge.
 * Engine events go through `sendTrace` to `sendPureLog`, button events of a stream through
 * `sendStreamActionLog`, which adds what `basicLogInfo` knows of program, live and host. Live and
 * login are read from the local store at the time of sending, so an event tells the state of that
 * moment. Both senders of JSON log a failure and go on, because reporting must not stop the work
 * it reports on.
 */
import { StoreKey } from "#common/storeKey.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString } from "#common/text.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { RESOLUTION_NAMES } from "#renderer/base/tables/stream.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";

/** Usage events of the live workbench, and what most of them carry. */

interface UsageEvent {
  readonly event_id?: string;
  readonly page_name?: string;
  readonly btn_name?: string;
  readonly arg1?: string;
  readonly monitor_map_info?: object;
}

const TRACE_PAGE = "Page_Trace_Anchor_Live";
export const ACTIVE_PAGE = "Page_Orvlive_Anchor_Active";
const EVENT_ID = "2101";
const CLIENT_SUFFIX = "workbench";
const PAGE_APPEARS_AFTER = 2000;
const PAGE_SHOWN_FOR = 500;

/**
 * Functions and not constants, so that a change of live or login shows in the next event.
 */
export const currentLive = () => localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
export const loginId = () => localStore.get(StoreKey.LOGIN_ID);

/**
 * `kind` chooses the bridge's method: the default goes out as a clicked button, any other value as
 * an original event.
 */
export function sendPureLog(
  { bridge }: EngineModel,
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
  // JSON.stringify calls this for nested values too, so a `costTime` of 1200 inside the details
  // becomes "1200". Objects are returned as they are, which lets it go down into them; it drops
  // properties that are undefined by itself.
  return typeof value === "number" || typeof value === "boolean" ? String(value) : value;
}

/** An event of the engine itself. */
export function sendTrace(
  streamSdk: EngineModel,
  name: string,
  details: object,
  page = TRACE_PAGE,
): void {
  const event = { event_id: EVENT_ID, page_name: page, arg1: name, monitor_map_info: details };
  sendPureLog(streamSdk, event, "OriginalEvent");
}

/**
 * Reports a short visit that is not tied to what is on screen: the page appears 2000 ms after the
 * call and disappears 500 ms later, at 2500 ms.
 */
export function sendPvLog({ bridge }: EngineModel, page: string): void {
  const name = `page_${page}`;
  setTimeout(() => {
    bridge.YQPageAppear(name);
    setTimeout(() => bridge.YQPageDisAppear(name), PAGE_SHOWN_FOR);
  }, PAGE_APPEARS_AFTER);
}

export function sendStreamActionLog(
  streamSdk: EngineModel,
  buttonName: string,
  pageName = "page_ovlive_stream",
  extra: object = { "": "" },
): void {
  // Gathering the details is inside the try as well. `startStreaming` calls this before it starts
  // the push, and a failure here must not keep the push from starting.
  try {
    // `extra` comes last, so its fields win over basic ones of the same name.
    const details = { ...basicLogInfo(streamSdk), ...extra };
    const event = { btn_name: buttonName, page_name: pageName, monitor_map_info: details };
    streamSdk.bridge.YQPageButtonClicked(JSON.stringify(event));
  } catch (error) {
    rendererLogger.error("sendStreamActionLog error:", error);
  }
}

export function basicLogInfo(streamSdk: EngineModel) {
  const [live, userId] = [currentLive(), loginId()];
  const nickName = localStore.get(StoreKey.LOGIN_NAME);
  const program = {
    version: appInfo.version,
    sdkVersion: streamSdk.version,
    pushFeature: pushFeature(streamSdk),
  };
  const host = { userId, nickName };
  const timeStamp = Date.now();
  // Without a live or a login the event still goes out, but with no live, feed or account id.
  if (!live || !userId) return { ...program, ...host, timeStamp };
  const ids = { liveId: live.id, feedId: live.id };
  return { ...program, ...ids, ...host, accountId: live.accountId, timeStamp };
}

/** How the stream is pushed, in one text; empty without stream settings. */
export function pushFeature(streamSdk: EngineModel): string {
  const stream = streamSdk.getStreamSettings();
  // `sendPcBasicLog` and `basicLogInfo` pass the empty text on as it is.
  if (Object.keys(stream).length === 0) return "";
  // Settings that name no resolution count as 720x1280.
  const type = Number(stream["ResolutionType"] ?? Resolution.RESOLUTION_720X1280);
  const protocol = protocolOf(streamSdk);
  return `Win_${appInfo.version}_${protocol}_${RESOLUTION_NAMES[type]}_${CLIENT_SUFFIX}`;
}

function protocolOf(streamSdk: EngineModel): string {
  return isSameString(streamSdk.getStreamSettings()["UseSelfRtmp"], true) ? "rtmp" : "rtp";
}

/** Milliseconds from the program's start, and those until the engine was there. */
export function sendStartTimes(
  streamSdk: EngineModel,
  appStartCost: number,
  initCost: number,
): void {
  // Shared by both events, so that they can be matched by user and live.
  const ids = { userId: loginId(), liveId: currentLive()?.id };
  sendTrace(streamSdk, "AppStartCostTime", { costTime: appStartCost, ...ids });
  sendTrace(streamSdk, "AppStartToInitSDKCostTime", { costTime: initCost, ...ids });
  streamSdk.services.logOperation({ eventKey: "start_all/start_and_init_sdk", time: initCost });
}

/** What the machine is, once for a live. */
export function sendPcBasicLog(streamSdk: EngineModel): void {
  const [live, userId] = [currentLive(), loginId()];
  // A record that belongs to no live or no user is not sent at all.
  if (!live || !userId) return;
  // The order matters: fields of `GetPCBasicInfo` replace those above them that have the same
  // name, while `resolution` and `sdk_load_spend_time` stand below and keep their own values.
  const record = {
    userid: userId,
    liveid: live.id,
    platform: pushFeature(streamSdk),
    version: appInfo.version,
    streaming_protocol: protocolOf(streamSdk),
    cpu_info: streamSdk.cpuName,
    ...streamSdk.bridge.GetPCBasicInfo(),
    resolution: streamSdk.getStreamSettings()["ResolutionType"],
    sdk_load_spend_time: String(streamSdk.sdkLoadSpendTime),
  };
  rendererLogger.info("[StreamSdk]basic", record);
  sendTrace(streamSdk, "basic", record);
  sendTrace(streamSdk, "preset", { liveid: live.id, preset: "", encoder: "" });
}
