/*
 * Rebuilds a kept scene in the running engine, from its template and the files already on this
 * machine. The entry point shows a loading flag, waits for the dialog to go, builds the scene in
 * one synchronous pass and waits again until the delayed placing of groups is done. The build
 * walks the layers from the bottom up and calls itself for the members of a group. Each layer is
 * created, added, grouped, given its flags and then placed.
 */
import { SceneOrderMove } from "#common/sceneEditing.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { SceneSyncEvent } from "#renderer/base/tables/sceneSync.ts";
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
import { chooseCamera, giveFirstPlace } from "#streaming/direction/newSources/addSources.ts";
import { showScene } from "#streaming/direction/scenes/scenes.ts";
import { Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import {
  type CloudScene,
  streamSynchronStore as store,
} from "#streaming/state/streamSynchronStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** The dialog is gone by then. */
const BUILT_AFTER = 1000;
/** A group is placed once its members have their pictures. */
const GROUPS_AFTER = 5000;
/**
 * Must stay longer than GROUPS_AFTER: the group timers are set during the build, so at 5500
 * against 5000 they have fired before the loading flag falls.
 */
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
    // Runs on each way out, the early return and a thrown error included, so the window does not
    // stay blocked.
    store.synchronLoading = false;
  }
}

function restore(cloud: CloudScene): Scene | undefined {
  const start = Date.now();
  const streamSdk = startedEngine();
  const template = templateOf(cloud);
  if (!template) return undefined;
  const { sourceList = [] } = template.rule;
  const { localFileMap = [] } = cloud.rule;
  // a scene of cameras alone needs no file
  if (localFileMap.length === 0 && listSceneCdnFiles(sourceList, "").length > 0) {
    toast.error("本地文件加载错误");
    return undefined;
  }
  // Read before the scene is added, so that its own name does not count as taken.
  const names = streamSdk.scenes.map(({ name }) => name);
  let scene: Scene | undefined;
  showScene(() => {
    scene = streamSdk.addScene(new Scene(streamSdk, restoredSceneName(cloud.name, names), true));
  });
  // The scene is assigned inside the callback, so it is still undefined if that did not run or
  // added nothing.
  if (!scene) return undefined;
  const files = new Map(localFileMap.map(({ id, locaFilePath }) => [id, locaFilePath]));
  restoreSources({ streamSdk, scene, files }, sourceList);
  monitorHolder.monitor?.sendEvent(SceneSyncEvent.SYNC_SCENE_END, {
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
  // The kept list has its top layer first. For [a, b, c] the order of creation is c, b, a, which
  // leaves a on top again.
  for (const kept of sources.toReversed()) restoreSource(target, kept, group);
}

/**
 * Makes one layer. With a group given, the layer joins the scene first and is then moved to the
 * top of that group, so members keep their order by the same reversal as the outer list.
 */
function restoreSource(target: Target, kept: KeptSource, group?: Source): void {
  const { streamSdk, scene, files } = target;
  const { name, type, visible = true, locked = false, uneditable = false, childSource = [] } = kept;
  const settings = fileSettings(kept, files.get(kept.id));
  const source = Source.make(streamSdk, { type, name, settings });
  scene.addSource(source);
  if (group) scene.moveSourceToGroup(source, group, SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP);
  if (isCameraType(type)) chooseCamera(source); // the other machine's is not here
  // Members are built before the group gets its own flags and its place.
  if (type === SourceType.GROUP) restoreSources(target, childSource, source);
  source.setVisible(visible);
  source.setLocked(locked);
  source.setUneditable(uneditable);
  source.shouldSaveToCache(kept.localSaved ?? true);
  // A missing or unreadable transform gives "{}", which hasSize turns down, so such a layer gets a
  // first place like a newly added one.
  const info = flattenTransformInfo(kept.transform);
  const place = (values: string) =>
    rootStore().streaming.displayPreview?.setSourceTransformInfo(source, values, group);
  // The timer passes info on to place. The preview is looked up when place runs, not when the
  // timer is set, and without a preview nothing is placed.
  if (type === SourceType.GROUP) setTimeout(place, GROUPS_AFTER, info);
  else if (hasSize(info)) placingSteps(info).forEach(place); // the engine waits for the first picture
  else giveFirstPlace(source);
}

function fileSettings(kept: KeptSource, local: string | undefined): SourceSettings | undefined {
  // A file on the web is used by its address, any other by its path on this machine. With neither,
  // the kept settings are left out as well.
  const file = kept.httpFile ? kept.cdnHttpUrl : local;
  // The kept settings are spread first, so the three file keys win over values brought from the
  // other machine.
  return file ? { ...kept.setting, local_file: file, input: file, file } : undefined;
}
