import { SceneOrderMove } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { templateOf } from "#streaming/direction/cloudScenes/cloudSceneList.ts";
import {
  flattenTransformInfo,
  hasSize,
  type KeptSource,
  listSceneCdnFiles,
  placingSteps,
  restoredSceneName,
} from "#streaming/direction/cloudScenes/keptScene.ts";
import { giveFirstPlace } from "#streaming/direction/newSources/addSources.ts";
import { showScene } from "#streaming/direction/scenes/scenes.ts";
import { Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import {
  type CloudScene,
  streamSynchronStore as store,
} from "#streaming/state/streamSynchronStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** The dialog is gone by then. */
const BUILT_AFTER = 1000;
/** A group is placed once its members have their pictures. */
const GROUPS_AFTER = 5000;
const SHOWN_AFTER = 5500;

const after = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Builds a kept scene anew as one of the host's own; the window waits meanwhile. */
export async function onAddSceneByDsl({ sceneDsl }: { sceneDsl: CloudScene }): Promise<void> {
  rendererLogger.info("[onAddSceneByDsl] start", JSON.stringify(sceneDsl));
  store.synchronLoading = true;
  store.changeSynchronDialog(false);
  try {
    await after(BUILT_AFTER);
    const scene = restore(sceneDsl);
    await after(SHOWN_AFTER);
    if (!scene) return;
    rendererLogger.info("[onAddSceneByDsl] success");
    toast.success(`${scene.name} 场景同步已完成`);
  } catch (error) {
    rendererLogger.error("[onAddSceneByDsl fail]", error);
    toast.error("找不到对应场景，请关闭弹窗重试");
  } finally {
    store.synchronLoading = false;
  }
}

function restore(cloud: CloudScene): Scene | undefined {
  const start = Date.now();
  const { streamSdk } = rootStore().streaming;
  const template = templateOf(cloud);
  if (!streamSdk || !template) return undefined;
  const { sourceList = [] } = template.rule;
  const { localFileMap = [] } = cloud.rule;
  // a scene of cameras alone needs no file
  if (localFileMap.length === 0 && listSceneCdnFiles(sourceList, "").length > 0) {
    toast.error("本地文件加载错误");
    return undefined;
  }
  const names = streamSdk.scenes.map(({ name }) => name);
  let scene: Scene | undefined;
  showScene(() => {
    scene = streamSdk.addScene(new Scene(streamSdk, restoredSceneName(cloud.name, names), true));
  });
  if (!scene) return undefined;
  const files = new Map(localFileMap.map(({ id, locaFilePath }) => [id, locaFilePath]));
  restoreSources({ streamSdk, scene, files }, sourceList);
  monitorHolder.monitor?.sendEvent("SYNC_SCENE_END", {
    et: TrackEventType.OTHER,
    c1: cloud.id,
    c2: Date.now() - start,
    c3: cloud.rule.sourceCount,
  });
  return scene;
}

interface Target {
  streamSdk: StreamSdk;
  scene: Scene;
  /** Where a source's file lies here. */
  files: ReadonlyMap<string, string>;
}

/** Each comes on top of those before it. */
function restoreSources(target: Target, sources: readonly KeptSource[], group?: Source): void {
  for (const kept of sources.toReversed()) restoreSource(target, kept, group);
}

function restoreSource(target: Target, kept: KeptSource, group?: Source): void {
  const { streamSdk, scene, files } = target;
  const { name, type, visible = true, locked = false, uneditable = false, childSource = [] } = kept;
  const settings = fileSettings(kept, files.get(kept.id));
  const text = settings && JSON.stringify(settings);
  const source = new Source(
    streamSdk,
    type,
    name,
    undefined,
    undefined,
    undefined,
    undefined,
    text,
  );
  scene.addSource(source);
  if (group) scene.moveSourceToGroup(source, group, SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP);
  if (isCameraType(type)) chooseCamera(source);
  if (type === SourceType.GROUP) restoreSources(target, childSource, source);
  source.setVisible(visible);
  source.setLocked(locked);
  source.setUneditable(uneditable);
  source.shouldSaveToCache(kept.localSaved ?? true);
  const info = flattenTransformInfo(kept.transform);
  const place = (values: string) =>
    rootStore().streaming.displayPreview?.setSourceTransformInfo(source, values, group);
  if (type === SourceType.GROUP) setTimeout(place, GROUPS_AFTER, info);
  else if (hasSize(info)) placingSteps(info).forEach(place); // the engine waits for the first picture
  else giveFirstPlace(source);
}

function fileSettings(kept: KeptSource, local: string | undefined): object | undefined {
  const file = kept.httpFile ? kept.cdnHttpUrl : local;
  return file ? { ...kept.setting, local_file: file, input: file, file } : undefined;
}

/** The other machine's camera is not here. */
function chooseCamera(camera: Source): void {
  try {
    const properties = (safeJsonParse(camera.getSourceProperty()) ?? []) as readonly Property[];
    const { combo_list = [] } = properties.find(({ name }) => name === "video_device_id") ?? {};
    const device = combo_list.find(({ enable, value }) => isSameString(enable, true) && value);
    if (device) camera.setSettings(JSON.stringify({ video_device_id: device.value }));
  } catch (error) {
    rendererLogger.info("[restoreSourceByDsl camera] fail", error);
  }
}
