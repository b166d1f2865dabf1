/*
 * Connects the engine's general callbacks to the workbench: `listenToEngine` sets them on the
 * bridge, and each parses its report and hands it to a service, a bus, a set of listeners or one
 * of the functions below. Those functions update shared state such as `roomStatus` and the stored
 * encoder choice, change camera filters, or show the host a message. Listener sets are read when
 * an event arrives, so listeners may be added after `listenToEngine` has run.
 */
import { BEAUTY_FILTER } from "#common/filters.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import {
  CodecFailureReason,
  NetworkState,
  ResolutionChangeReason,
  RtcEventType,
  VideoEncoderType,
} from "#common/stream.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString } from "#common/text.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import { Matter } from "#streaming/sdk/matters.ts";
import type { StreamStateReport } from "#streaming/sdk/pushState.ts";
import { takeState } from "#streaming/sdk/pushStream.ts";
import { mediaSwitch } from "#streaming/sdk/requests.ts";
import { currentLive, loginId, sendTrace } from "#streaming/sdk/usageReports.ts";

/**
 * Keyed by width and height, upright and lying. Only the sizes listed here lead to a message.
 */
const sizeNames: Readonly<Record<string, string>> = {
  "720-1280": "720P",
  "1280-720": "720P",
  "1080-1920": "1080P",
  "1920-1080": "1080P",
};
const WEAK_NETWORK = "检测到您网络状态不佳，已为您切换至动态分辨率，请检查网络设置";
/** Seconds: it says how things stand now, not what the host has to do. */
const PASSING = 10;
const WEAK_MACHINE = "检测到您当前设备性能消耗过高，直播分辨率调整为";

type RecordFromEngine = Readonly<Record<string, unknown>>;

/**
 * Gives an empty record when parsing yields nothing, so members can be read unchecked and come out
 * undefined.
 */
const read = (text: string) => (safeJsonParse(text) ?? {}) as RecordFromEngine;

/** What the engine has to tell the workbench as a whole. */
export function listenToEngine(streamSdk: EngineModel): void {
  const { bridge, services } = streamSdk;

  // Parses strictly, unlike `read`: broken text throws, and the `catch` logs it together with
  // errors from the service, so neither gets back into the engine's callback.
  bridge.SetLowerCostCallback((text: string) => {
    try {
      services.reportCostReduction(JSON.parse(text));
    } catch (error) {
      rendererLogger.error("[zdv-cost-tracker] reportCostReduction error: ", error);
    }
  });
  bridge.SetExceptionDetectCallback((text: string) => {
    const found = read(text);
    for (const listener of streamSdk.exceptionDetectCallbacks) listener(found);
  });
  bridge.SetBeforeLiveDetectCallback((text: string) =>
    beforeLiveDetectBus.emit("BEFORE_LIVE_DETECT", read(text)),
  );
  bridge.SetStreamStateCallback((report: Partial<StreamStateReport>) => {
    // The report arrives parsed but may be partial. One without a state is dropped, because
    // `takeState` expects a full report.
    if (report.state !== undefined) takeState(streamSdk, report as StreamStateReport);
  });
  bridge.SetRtcQvrtMessageCallback((message: RecordFromEngine) =>
    offerGreenScreen(streamSdk, message),
  );
  bridge.SetNetWorkStateCallback((value: unknown) => takeNetworkState(streamSdk, Number(value)));
  bridge.SetRtcEventCallback((text: string) => {
    rendererLogger.info("[StreamSdk]SetRtcEventCallback", text);
    takeChannelEvent(streamSdk, text, read(text));
  });
  bridge.SetRtcResolutionChangedCallback((text: string) => {
    rendererLogger.info("[StreamSdk]SetRtcResolutionChangedCallback", text);
    tellResolution(streamSdk, read(text));
  });
  bridge.SetRtcVideoAlgCallback((text: string) => {
    rendererLogger.info("[StreamSdk]SetRtcVideoAlgCallback", text);
    // These listeners get the raw text and parse it themselves if they need to.
    for (const listener of streamSdk.rtcVideoAlgCallback) listener(text);
  });
  bridge.SetRtcCodecFallbackCallback((text: string) => {
    rendererLogger.info("[StreamSdk]SetRtcCodecFallbackCallback", text);
    takeCodecChange(streamSdk, read(text)["reason"]);
  });
}

function offerGreenScreen(streamSdk: EngineModel, message: RecordFromEngine): void {
  const list = message["mediaSdkConfigList"] as { type?: string; config?: unknown }[] | undefined;
  // Only the first entry of the list is used. Nothing is offered unless it has a `config` and the
  // current scene holds at least one camera.
  const [first] = list ?? [];
  rendererLogger.info("[StreamSdk]SetRtcQvrtMessageCallback", message["traceId"], first?.type);
  const sources = streamSdk.getCurrentScene()?.getSourceListFlat() ?? [];
  const cameraSources = sources.filter(({ type }) => isCameraType(type));
  if (first?.config && cameraSources.length > 0) {
    streamSdk.services.setCameraGreenScreenByRtc({ config: first.config, cameraSources });
  }
}

function takeNetworkState(streamSdk: EngineModel, value: number): void {
  // Without a room there is no status to complete, so the report is dropped and not kept for
  // later.
  if (!streamSdk.roomStatus) return;
  // The caller has already applied `Number`: "2" arrives as 2, while undefined arrives as NaN and
  // becomes `OVLIVE_NETWORK_NONE`.
  const netWorkState = Number.isSafeInteger(value)
    ? (value as NetworkState)
    : NetworkState.OVLIVE_NETWORK_NONE;
  // A new record replaces the old one, so a listener that kept the earlier status does not see it
  // change.
  streamSdk.roomStatus = { ...streamSdk.roomStatus, netWorkState };
  for (const listener of streamSdk.roomStatusChangeCallbacks) listener(streamSdk.roomStatus);
}

function takeChannelEvent(streamSdk: EngineModel, text: string, event: RecordFromEngine): void {
  // The type may stand under either name and be a number or text, hence the comparison by
  // `isSameString`. Events of other types are ignored.
  const type = event["event"] ?? event["type"];
  if (isSameString(type, RtcEventType.OVLIVE_DEGRADETCP_EVENT)) {
    for (const listener of streamSdk.rtcEventCallback) listener(text);
  } else if (isSameString(type, RtcEventType.OVLIVE_CHANNELID_UPDATE_EVENT)) {
    // `data` is JSON text inside the JSON event, so it needs a second parse.
    const { channel_id, feed_id } = (safeJsonParse(String(event["data"])) ??
      {}) as RecordFromEngine;
    // Goes through all scenes, not just the current one, so that cameras in the others carry the
    // new ids when they are shown. Sources without a beauty filter are passed over.
    for (const source of streamSdk.scenes.flatMap((scene) => scene.getSourceListFlat())) {
      if (!isSource(source.type, "host")) continue;
      source.filterOf(BEAUTY_FILTER)?.change({ channel_id, feed_id });
    }
  }
}

function tellResolution(
  { services }: EngineModel,
  { width, height, reason }: RecordFromEngine,
): void {
  // 720 by 1280 gives the key "720-1280" and the name "720P"; 540 by 960 has no entry, so no
  // message appears, whatever the reason.
  const name = sizeNames[`${Number(width)}-${Number(height)}`];
  if (!name) return;
  // An overloaded processor gets a message that ends in the new size. Dropped frames and low
  // bandwidth share the network message, which names no size. Other reasons stay silent.
  if (reason === ResolutionChangeReason.RESOLUTION_CHANGE_REASON_CPU) {
    services.toast.error(`${WEAK_MACHINE}${name}`, PASSING, Matter.MACHINE);
  } else if (
    reason === ResolutionChangeReason.RESOLUTION_CHANGE_REASON_DROP_FRAME ||
    reason === ResolutionChangeReason.RESOLUTION_CHANGE_REASON_BANDWIDTH
  ) {
    services.toast.error(WEAK_NETWORK, PASSING, Matter.ON_AIR);
  }
}

/**
 * Keeps the stored encoder choice in step with what the engine fell back to, so that readers of
 * `OPEN_HW_ENCODE` see the encoder in use.
 */
function takeCodecChange(streamSdk: EngineModel, reason: unknown): void {
  if (reason === CodecFailureReason.HW_ENCODER_FALLBACK_2_SOFT) {
    localStore.set(StoreKey.OPEN_HW_ENCODE, false);
    // With software encoding the stream also goes down to 720 by 1280 if this setting is on;
    // otherwise its size stays.
    if (localStore.isOn(StoreKey.HARDWARE_ENABLE_FOR_1080)) {
      rendererLogger.info("[StreamSdk]SetRtcCodecFallbackCallback 720p");
      mediaSwitch(streamSdk, Resolution.RESOLUTION_720X1280, VideoEncoderType.ENCODER_UNDEFINED);
    }
  } else if (reason === CodecFailureReason.SOFT_ENCODER_FALLBACK_2_HARD) {
    localStore.set(StoreKey.OPEN_HW_ENCODE, true);
  }
  // The trace is sent for any reason, including those that changed nothing above; `liveId` is
  // undefined when there is no current live.
  const liveId = currentLive()?.id;
  sendTrace(streamSdk, "RtcCodecFallbackCallback", { reason, userId: loginId(), liveId });
}
