/*
 * Sends what becomes of a push as trace events through the engine, with the login and the current
 * live read afresh for each event that carries them. The success rate has a memory: the last
 * failure time and the retry count come from the local store, judgePush weighs them, and both are
 * written back before anything is sent. The outcome at the service feeds that rate too, and marks
 * itself as reported in startReports.
 */
import { settings } from "#common/settings.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { featureSwitchStore, localStore, rapidModeStore } from "#renderer/base/stores.ts";
import { startReports } from "#streaming/live/session/startReports.ts";
import { judgePush, type SuccessRateConfig } from "#streaming/live/session/successRate.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** What the service learns of a push beside its usage events: each an event of the engine. */

/** Under this name it keeps how starts and stops of streams go. */
export const PERFORMANCE_PAGE = "Page_Trace_Anchor_LivePerformance";

/**
 * Called at the moment of sending; live_id is undefined when there is no current live.
 */
const ids = () => ({
  user_id: loginId(),
  live_id: rootStore().streaming.currentLiveDetail?.id,
});

/** How often a host gets his stream through. */
export function reportStreamSuccessRate(isSuccess: boolean, errorCode?: number): void {
  const { streaming } = rootStore();
  const config = localStore.get(StoreKey.ZBT_STREAM_SUCCESS_RATE_CONFIG) as
    | SuccessRateConfig
    | undefined;
  const liveId = streaming.currentLiveDetail?.id;
  // Without a config or a current live nothing is judged, and the stored failure record stays as
  // it was.
  if (!config || !liveId) return;
  const { kept, told } = judgePush(
    { isSuccess, liveId, now: Date.now() },
    {
      failedAt: localStore.get(StoreKey.LIVE_STREAM_FAILED_TIME),
      retries: localStore.get(StoreKey.LIVE_STREAM_FAILED_RETRY_COUNT) ?? 0,
    },
    config,
  );
  // Written before the check of told: a failure that is not reported yet must still raise the
  // count and, where judgePush says so, set the time against which the next outcome is measured.
  localStore.set(StoreKey.LIVE_STREAM_FAILED_RETRY_COUNT, kept.retries);
  // judgePush gives no failure time after a success, so the key goes and the next outcome finds no
  // earlier failure.
  if (kept.failedAt === undefined) localStore.delete(StoreKey.LIVE_STREAM_FAILED_TIME);
  else localStore.set(StoreKey.LIVE_STREAM_FAILED_TIME, kept.failedAt);
  if (!told) return;
  const client = { appkey: settings.clientAppKey, app_version: appInfo.version };
  // error_code is undefined when the call comes from reportStreamAtService, which passes only the
  // outcome.
  const details = { ...told, ...client, ...ids(), error_code: errorCode };
  sendTrace(startedEngine(), "zbt_stream_success_rate", details, PERFORMANCE_PAGE);
}

/** Once a push: whether the service has the stream too. */
export function reportStreamAtService(isThere: boolean): void {
  const event = isThere ? "live_stream_success" : "live_stream_failed";
  startedEngine().sendStreamActionLog(event, PERFORMANCE_PAGE);
  reportStreamSuccessRate(isThere);
  startReports.hasReportLiveStreamSuccess = true;
}

export function reportStreamUnitChange(streamSdk: StreamSdk): void {
  sendTrace(streamSdk, "stream_unit_change", { ...ids(), stream_unit_change_success: true });
}

/** The network failed the push: whether it is tried again and, later, that the new try runs. */
export function reportNetworkUnavailable(
  streamSdk: StreamSdk,
  outcome: { shouldRetryStartStream: boolean } | { retryStreamSuccess: true },
): void {
  // This event carries its ids in camel case, unlike the others that use ids(), hence the
  // renaming.
  const { user_id: userId, live_id: liveId } = ids();
  sendTrace(streamSdk, "NetworkUnavailable", { userId, liveId, ...outcome });
}

/** In which mode a live begins. */
export function reportRapidLive(streamSdk: StreamSdk): void {
  const { ResolutionType: resolution, FpsType: frame_rate } = streamSdk.getStreamSettings();
  const isImproved = rapidModeStore.get("improve1080p");
  const mode = { live_mode: rapidModeStore.get("liveMode"), resolution, frame_rate };
  const details = { ...ids(), ...mode, "1080p_permission_improve": isImproved };
  sendTrace(streamSdk, "mlRapidLive", details, "Page_Trace_Anchor_RapidLive");
  if (isImproved) reportCostReduction({ mainType: "device", subType: "rapidMode" });
}

/** The phones that film for this live. */
export function reportMobileCameras(streamSdk: StreamSdk): void {
  if (!featureSwitchStore.isOn("enableMobileCamera")) return;
  // One event goes out for each source, so two phones in a live give two events that differ in
  // their device fields.
  for (const source of streamSdk.getSourcesByType(SourceType.MOBILE_CAMERA)) {
    const { ndi_conn_type: conn_type, device_uuid, device_model, device_type } = source.settings;
    const phone = { source_name: source.name, conn_type, device_uuid, device_model, device_type };
    const details = { app_version: appInfo.version, ...ids(), ...phone, opt: "ADD" };
    sendTrace(streamSdk, "mlMobileCamera", details, "Page_Trace_Anchor_MobileCamera");
  }
}
