/*
 * Rebuilds the page's models over the scenes, sources and filters that the engine already holds or
 * loads from its cache file. Sounds outside the scenes come first, then each scene with its
 * sources, group members and filters, then the choice of the current scene; an empty cache gives
 * one new scene instead. Source ids can outlive an engine: they are noted from the old models
 * while these still exist, and looked up when the sources are modelled again. A native source
 * shown by two scenes gets a model in each, but its filters are modelled once.
 */
import { BEAUTY_FILTER, GREEN_SCREEN_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import type { FilterSetting } from "#common/filterSettings.ts";
import { LimitInfoStatus, LimitInfoType } from "#common/live.ts";
import {
  SourceType,
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
} from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import type { SourceEntry } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import type { SceneCache } from "#platform/media/client/sceneCache.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { setMobileCameraStateCallback } from "#streaming/sdk/cameraFilters.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import { hearGreenScreen } from "#streaming/sdk/greenScreenReports.ts";
import { type Filter, filterOver } from "#streaming/sdk/models/filter.ts";
import { Scene, uploadedAddress } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { SceneStore } from "#streaming/sdk/services.ts";
import { currentLive, loginId, sendTrace } from "#streaming/sdk/usageReports.ts";

const FIRST_SCENE = "新场景";
/**
 * Holds when no limit is stored: a host at level 5 may then be limited, one at level 6 is not.
 */
const UNLIMITED_LEVEL = 6;
const LIMIT_NOTICE = 10;

/** Builds the models of what the engine holds: after a start, and for a page that has come back. */
export async function restoreScenes(
  streamSdk: EngineModel,
  store: SceneStore,
  sceneIndex?: number,
): Promise<void> {
  const start = Date.now();
  // The engine's running state is asked for only when the flag is set. The flag is cleared below,
  // so a later restore reads the cache file unless it is set again.
  const running = localStore.isOn(StoreKey.IS_RESTORE_OVLIVESDK)
    ? streamSdk.bridge.RestoreCacheFile()
    : undefined;
  // Both lists must have entries. With scenes but no sound sources, or the other way round, the
  // cache file is loaded instead.
  const isUsable = Boolean(running?.sceneCache.length && running.sourceCache.length);
  const cache: SceneCache | undefined = isUsable
    ? running
    : streamSdk.bridge.LoadCacheFile(await areVirtualCamerasLimited(streamSdk));
  // Volumes come only with a running state that was usable; after a load from the file none are
  // restored.
  const sounds = isUsable ? streamSdk.bridge.RestoreVolControl() : undefined;
  localStore.set(StoreKey.IS_RESTORE_OVLIVESDK, false);
  rendererLogger.info("[StreamSdk]scene cache", isUsable, cache?.sceneCache.length);

  // Done before the check for scenes, so a cache without scenes still gives back its sounds.
  if (cache?.sourceCache.length) restoreSounds(streamSdk, cache.sourceCache);
  if (!cache?.sceneCache.length) {
    rendererLogger.info("[StreamSdk]empty cache");
    streamSdk.addSceneByName(FIRST_SCENE);
    return;
  }
  restoreSceneList(streamSdk, cache.sceneCache, store);
  // whatever has died, viewers have the picture again that they saw
  streamSdk.setCurrentSceneByIndex(sceneIndex ?? cache.currentIndex);
  // Sent after the sounds and scenes have their models, since the volumes belong to these.
  if (sounds) StreamingEventBus.emit("EVENT_RESTORE_VOLCONTROL", sounds);
  const time = Date.now() - start;
  sendTrace(streamSdk, "LoadCacheCostTime", {
    costTime: time,
    userId: loginId(),
    liveId: currentLive()?.id,
  });
  streamSdk.services.logOperation({ eventKey: "start_all/reload_old_scene_end", time });
}

/** Hosts below a level may have lost the use of cameras that other programs make up. */
async function areVirtualCamerasLimited(streamSdk: EngineModel): Promise<boolean> {
  // A missing level, a 0 or text that is no number counts as level 1, the strictest reading.
  const level = Number(localStore.get(StoreKey.ANCHOR_LEVEL)) || 1;
  const limit = localStore.get(StoreKey.VIRTUAL_CAMERA_LIMIT_LEVEL) ?? UNLIMITED_LEVEL;
  const isAsked = localStore.isOn(StoreKey.ENABLE_VIRTUAL_CAMERA_LIMIT) && level < limit;
  // After a reconnect the service isn't asked, so the host doesn't get the notice again.
  if (!isAsked || streamSdk.isSdkReconnect) return false;
  try {
    const {
      type,
      status,
      desc = "",
    } = await liveRoomApi.queryPunishInfo({ type: LimitInfoType.VIRTUAL_CAMERA });
    // Both must fit: a restriction of another type, or one that isn't in force, limits nothing.
    if (type !== LimitInfoType.VIRTUAL_CAMERA || status !== LimitInfoStatus.START) return false;
    streamSdk.services.toast.error(desc, LIMIT_NOTICE);
    sendTrace(streamSdk, "VirtualCameraLimit", { userId: loginId() });
    return true;
  } catch (error) {
    rendererLogger.error("[StreamSdk]virtual camera limit unknown", error);
    // When the service can't be asked, the host keeps the cameras.
    return false;
  }
}

/** Of a lost engine's models, by scene and source: whoever knows a source by its id finds it again. */
const earlierIds = new Map<string, string>();

/**
 * Has to run while the old engine's models are still in place. The scene is part of the key
 * because two scenes can show one native source through models with different ids. Entries stay
 * for the life of the page, and a later call overwrites those with the same key.
 */
export function keepSourceIds({ scenes }: EngineModel): void {
  for (const scene of scenes)
    for (const { uuid, id } of scene.getSourceListFlat(true))
      earlierIds.set(`${scene.uuid} ${uuid}`, id);
}

export function restoreSceneList(
  streamSdk: EngineModel,
  entries: SceneCache["sceneCache"],
  store: SceneStore,
): void {
  for (const { scene: native, scene_source_list: sources } of entries) {
    const scene = new Scene(streamSdk, "", true, native);
    // The scene is filled before takeScene hands it to the engine model, so it arrives there with
    // its sources.
    for (const entry of sources) restoreSource(streamSdk, scene, entry, store);
    streamSdk.takeScene(scene);
  }
}

export function restoreSource(
  streamSdk: EngineModel,
  scene: Scene,
  entry: SourceEntry,
  store: SceneStore,
): void {
  // Undefined for a source that no earlier model stood for; the new model is then made without a
  // given id.
  const id = earlierIds.get(`${scene.uuid} ${entry.source.GetUUID()}`);
  const source = modelOf(streamSdk, entry.source, id);
  source.setSelected(false); // an earlier page may have left it selected
  // Comes before the check below, because removeSource needs the source to be in the scene.
  scene.takeModel(source);
  if (source.name.includes(AMBIENT_SOUND_SOURCE_NAME) && !streamSdk.isSdkReconnect) {
    // the page that would take it away at its end has gone: it would be heard with each change of scene
    store.setAudioMaterialPlayerSourceId("");
    scene.removeSource(source);
    return;
  }

  // Image sources alone have an uploaded address; the others get empty text.
  source.httpImageUrl = source.type === SourceType.IMAGE ? uploadedAddress(source) : "";
  if (source.type === SourceType.MOBILE_CAMERA) setMobileCameraStateCallback(streamSdk, source);
  if (source.name === BACKGROUND_MUSIC_SOURCE_NAME) {
    // The model may have another id than the one stored by an earlier page, so the store is told
    // the present one.
    store.setAudioPlayerSourceId(source.id);
    store.addAudioSourceCallback(source);
  }
  restoreFilters(streamSdk, source, entry.source_filter_list);
  // Goes down through groups of any depth. A group is in the scene before its members, and these
  // are taken into the same scene.
  for (const member of entry.group_source_list) restoreSource(streamSdk, scene, member, store);
}

function modelOf(streamSdk: EngineModel, native: NativeSource, id?: string): Source {
  return Source.make(streamSdk, { id, native });
}

/** A full stream needs the cameras' full pictures. */
export function fitCameras(streamSdk: EngineModel): void {
  const { ResolutionType } = streamSdk.getStreamSettings();
  // At other resolutions the cameras stay as they are.
  if (!isSameString(ResolutionType, Resolution.RESOLUTION_1080X1920)) return;
  const sources = streamSdk.scenes.flatMap((scene) => scene.getSourceListFlat());
  for (const camera of sources.filter(({ type }) => type === SourceType.CAMERA)) {
    const size = String(camera.getPropertyAndSettingValueByName("resolution"));
    // Either orientation counts as full, so "1080x1920" is left alone while "1280x720" becomes
    // "1920x1080".
    if (!["1920x1080", "1080x1920"].includes(size)) camera.change({ resolution: "1920x1080" });
  }
}

function restoreFilters(
  streamSdk: EngineModel,
  source: Source,
  natives: readonly NativeFilter[],
): void {
  // A filter that already has a model is passed over entirely, so listening to the green screen
  // and repairing the beauty settings don't happen again for a second scene.
  for (const native of natives) {
    if (streamSdk.filterModels.has(native.uuid)) continue; // another scene shows the source too
    const filter = filterOver(streamSdk, native);
    if (filter.type === GREEN_SCREEN_FILTER) hearGreenScreen(streamSdk, filter);
    if (filter.type === BEAUTY_FILTER) restoreBeauty(filter);
  }
  // an answer that failed or is still to come says nothing about the feature
  if (streamSdk.imageEnhanceConfig.isKnown && !streamSdk.imageEnhanceConfig.enabled) {
    // Comes after the loop, when the source's filters have their models.
    source.removeFilterByType(PUHUI_FILTER);
  }
}

function restoreBeauty(filter: Filter): void {
  const valueOf = (name: FilterSetting) => filter.getPropertyAndSettingValueByName(name);
  // This value is later adopted as isOpenFaceShape: with the feature switch on, the face shape
  // follows the skin's setting. If isOpenSkinBeauty is true and isOpenFaceShape is false, the
  // latter becomes true; if they agree, nothing is written.
  const isOpenFaceShape = valueOf("isOpenSkinBeauty");
  if (
    featureSwitchStore.get("unableMyFilterSpliteControl") &&
    !isSameString(valueOf("isOpenFaceShape"), isOpenFaceShape)
  ) {
    filter.adopt({ isOpenFaceShape });
  }
  const version = valueOf("mediaAIVersion");
  // Skipped when the filter has no version, so the one stored earlier stays.
  if (version) localStore.set(StoreKey.INTERACT_MATERIAL_PYXO_VERSION, textOf(version));
}

/** The default microphone and the desktop's sound: the mixer makes their channels. */
export function restoreSounds(streamSdk: EngineModel, entries: SceneCache["sourceCache"]): void {
  for (const entry of entries) {
    // These sources join no scene here and get no earlier id. Their filters are modelled before
    // the event goes out, so a listener can find them.
    const source = modelOf(streamSdk, entry.source);
    for (const native of entry.source_filter_list) filterOver(streamSdk, native);
    StreamingEventBus.emit("EVENT_STREAMING_VOLCONTROL_CREATE", "", source);
  }
}
