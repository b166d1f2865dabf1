/*
 * Turns callers' objects and options into the JSON text, flags and defaults that the bridge takes,
 * and its answers into booleans, lists or parsed objects. The functions are given the engine model
 * and keep nothing in this module; lasting results go to the local store or onto the model. Two do
 * more than pass a request on: one raises a counter in the beauty filter's settings to ask for
 * pictures, the other fetches the host's rights from the service and puts them on the model, where
 * the restoring of filters reads them.
 */
import { BEAUTY_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { VideoEncoderType } from "#common/stream.ts";
import type { Resolution } from "#common/streamSettings.ts";
import { isSameString } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import type { RecorderInfo } from "#platform/media/protocol.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { Callback, CallbackOptions } from "#streaming/sdk/bridge/callbackRegistry.ts";
import { isDone } from "#streaming/sdk/bridge/streamSdkBridge.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import { currentLive, loginId } from "#streaming/sdk/usageReports.ts";

/** Requests that reach the engine in another form than callers give them. */

export function aeroEnabled({ bridge }: EngineModel): boolean {
  // Whatever the bridge answers becomes a plain boolean: 0, null and undefined count as off.
  return Boolean(bridge.AeroEnabled());
}

export function GetHighestMemoryConsumingProcess({ bridge }: EngineModel, count = 10) {
  return bridge.GetHighestMemoryConsumingProcess(count);
}

/**
 * Asks the engine anew at each call and logs how many milliseconds the answer took. The result is
 * also stored, so that other code can read it without asking the engine.
 */
export function isOpenclSupported({ bridge }: EngineModel): boolean {
  const start = performance.now();
  const isSupported = isDone(bridge.IsOpenclSupported());
  rendererLogger.info("[StreamSdk]isOpenclSupported", isSupported, performance.now() - start);
  localStore.set(StoreKey.IS_OPENCL_SUPPORTED, isSupported);
  return isSupported;
}

export function setStreamSettings({ bridge }: EngineModel, settings: object): void {
  // Logged as the very text that the engine gets. Fields that are undefined are missing from it,
  // because JSON.stringify drops them.
  const text = JSON.stringify(settings);
  rendererLogger.info("[StreamSdk]setStreamSettings", text);
  bridge.SetStreamSettings(text);
}

/** Also while the stream runs. */
export function mediaSwitch(
  { bridge }: EngineModel,
  resolution: Resolution,
  encoder: VideoEncoderType,
): void {
  rendererLogger.info("[StreamSdk]MediaSwitch", resolution, encoder);
  bridge.MediaSwitch(resolution, encoder);
}

export function checkIsStreaming({ bridge }: EngineModel): boolean {
  const outcome = bridge.CheckOnStreaming();
  // Logs the raw outcome, which tells more than the boolean made of it.
  rendererLogger.info("[StreamSdk]checkIsStreaming", outcome);
  return isDone(outcome);
}

export function getDetectMissingFiles({ bridge }: EngineModel) {
  // No answer becomes an empty list, so callers can go through it without a check.
  return bridge.DetectMissingFiles() ?? [];
}

/** The same list with new paths. */
export function setDetectMissingFiles({ bridge }: EngineModel, list: object) {
  return bridge.BatchUpdateFilePaths(JSON.stringify(list)) ?? [];
}

export function setLycAntiPiracyServiceEnable({ bridge }: EngineModel, record: object): void {
  bridge.SetLycAntiPiracyServiceEnable(JSON.stringify(record));
}

export function setLycInitAntiHangUpEnable({ bridge }: EngineModel, record: object): void {
  bridge.SetLycInitAntiHangUpEnable(JSON.stringify(record));
}

export function SetTerminalAIConfig({ bridge }: EngineModel, record: object): void {
  bridge.SetTerminalAIConfig(JSON.stringify(record));
}

export function StartBeforeLiveDetect({ bridge }: EngineModel, options?: object): void {
  // The caller's options win: { detectMode: 2 } is sent with isBatchCallback still true. An option
  // given as undefined also overrides its default, and JSON.stringify then leaves the key out.
  const defaults = { detectMode: 0, isBatchCallback: true };
  bridge.StartBeforeLiveDetect(JSON.stringify({ ...defaults, ...options }));
}

export function CallLiveAction(
  { bridge }: EngineModel,
  action: object,
  callback?: Callback,
  options?: CallbackOptions,
): void {
  // Only the action becomes text; callback and options go to the bridge as they are.
  bridge.CallLiveAction(JSON.stringify(action), callback, options);
}

export function setProductSnapshotCallback(
  { bridge }: EngineModel,
  callback: Callback,
  options?: CallbackOptions,
): void {
  // The flag is fixed, so this can turn the snapshots on but not off.
  bridge.SetClipraVerifySnapshotEnable(true, callback, options);
}

export function LinkMicIsInRoom({ bridge }: EngineModel): boolean {
  return isDone(bridge.LinkMicIsInRoom());
}

export function getLiveRecorderInfo({ bridge }: EngineModel): RecorderInfo | undefined {
  // The type is asserted, not checked: a caller shouldn't count on fields being there.
  return safeJsonParse(bridge.GetRecordInfo()) as RecorderInfo | undefined;
}

export function setLiveRecorderInfo({ bridge }: EngineModel, info: object): void {
  bridge.SetRecordInfo(JSON.stringify(info));
}

export function startRecord({ bridge }: EngineModel): void {
  rendererLogger.info("[LiveRecord]start record", Date.now());
  bridge.StartRecord();
}

export function stopRecord({ bridge }: EngineModel): void {
  rendererLogger.info("[LiveRecord]end record", Date.now());
  bridge.StopRecord();
}

/** Asks the effects for pictures of each of their stages, by raising a counter. */
export function triggerPyxoSnapshot(streamSdk: EngineModel, sourceId?: string): number {
  // Without an id the first camera is taken. When there is no source or it has no beauty filter,
  // nothing changes and the result is 1.
  const source =
    sourceId === undefined
      ? streamSdk.getSourcesByType(SourceType.CAMERA)[0]
      : streamSdk.getSourceById(sourceId);
  const beauty = source?.filterOf(BEAUTY_FILTER);
  // Written before the counter goes up, so the user and live are already in the settings when
  // pictures are asked for. Without a live its id is given as 0.
  beauty?.change({ userInfo: `${loginId()}_${currentLive()?.id ?? 0}` });
  // A counter never set counts as 1: the filter then gets 2 and the caller 1. One stored as the
  // text "4" becomes 5, and the caller gets 4. So the result is the count before the raise.
  const count = Number(beauty?.getPropertyAndSettingValueByName("uploadFrame") ?? 1);
  beauty?.change({ uploadFrame: count + 1 });
  return count;
}

/** Rights and limits that the service keeps for this host. */
export async function getStreamSdkConfig(streamSdk: EngineModel): Promise<void> {
  try {
    // Both answers are needed: if either request fails, neither configuration on the model is
    // touched.
    const [enhance, pure] = await Promise.all([
      liveConfigApi.fetchStreamSdkConfig(),
      liveConfigApi.fetchPureFlowConfig(),
    ]);
    streamSdk.pureflowConfig = pure;
    const refused = enhance["enhance_func_check_blacklist"];
    // Ids in the list may be numbers or text, hence isSameString. Anything but an array refuses
    // nobody.
    const isRefused = Array.isArray(refused) && refused.some((id) => isSameString(id, loginId()));
    // The earlier fields are spread first, so those not named here survive. isKnown tells
    // restoreFilters that enabled is the service's answer and may be acted on.
    streamSdk.imageEnhanceConfig = {
      ...streamSdk.imageEnhanceConfig,
      visible: isSameString(enhance["enhance_func_display"], true) && !isRefused,
      enabled: isSameString(enhance["enhance_func_enable"], true),
      config: jsonOf(enhance["plugin_config"]),
      isKnown: true,
    };
    localStore.set(StoreKey.IMAGE_ENHANCE_CONFIG, JSON.stringify(streamSdk.imageEnhanceConfig));
  } catch (error) {
    rendererLogger.error("[StreamSdk]getStreamSdkConfig fail", error);
  }
}

/** The service's records hold settings as JSON text or as they are. */
function jsonOf(settings: unknown): string {
  // Text passes through unchanged, without a check that it is JSON. Null, undefined and empty text
  // become "{}", and { a: 1 } becomes {"a":1}.
  return typeof settings === "string" && settings ? settings : JSON.stringify(settings || {});
}
