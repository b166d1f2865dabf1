/*
 * Uploads a scene: it is described, its local files go to storage, their addresses are written
 * into the description, and the result is created as a template at the service. The upload that
 * counts is held in one module variable, and a run compares its own handle with it after waiting.
 * A run that was stopped or replaced therefore leaves the store and the messages alone. Progress
 * reaches the dialog through the store's upload info.
 */
import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { TemplateKind } from "#gateway/protocol/calls/customTemplate.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  SceneFileSyncState,
  SceneUploadState,
  SceneSyncEvent,
} from "#renderer/base/tables/sceneSync.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { describeScene } from "#streaming/direction/cloudScenes/describeScene.ts";
import {
  countSceneSources,
  isSyncableSource,
  type KeptScene,
  type KeptSource,
} from "#streaming/direction/cloudScenes/keptScene.ts";
import {
  type FileToUpload,
  type UploadedFile,
  UploadFileHandle,
} from "#streaming/direction/cloudScenes/uploadFileHandle.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { OssStore } from "#streaming/state/ossStore.ts";
import type { StreamSynchronStore } from "#streaming/state/streamSynchronStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const FAILED = "上传失败，请重试";

/** The upload under way. One that is no longer this one ends without a word. */
let current: UploadFileHandle | undefined;

/** Keeps a scene at the service with its files. False when nothing was kept. */
export async function uploadScene(wish: {
  scene: Scene;
  ossStore: OssStore;
  streamSynchronStore: StreamSynchronStore;
}): Promise<boolean> {
  const { scene, ossStore, streamSynchronStore: store } = wish;
  rendererLogger.info("[uploadScene] start");
  const start = Date.now();
  const handle = new UploadFileHandle(ossStore);
  // Takes the place of an earlier upload without stopping it; that one finds itself replaced and
  // returns false.
  current = handle;
  // Returns false in either case, so callers can return its result directly. Store, dialog and
  // toast are touched only while this upload is the current one.
  const fail = (text: string) => {
    if (current !== handle) return false;
    current = undefined;
    store.uploadInfo = { ...store.uploadInfo, uploadState: SceneFileSyncState.ERROR };
    store.changeUploadDialog(false);
    toast.error(text);
    return false;
  };
  try {
    const { sceneDsl, uploadFiles } = describeScene(scene);
    if (sceneDsl.sourceList?.length === 0) return fail("当前场景无符合上传要求的元素");
    const uploaded = await uploadSourceFile(handle, sceneDsl, uploadFiles, store);
    if (current !== handle) return false;
    // Undefined means that the upload was refused or broke off. An empty array is a success with
    // nothing to send.
    if (!uploaded) {
      rendererLogger.info("[uploadScene] uploadSourceFile fail");
      return fail(FAILED);
    }
    rendererLogger.info("[uploadScene] uploadSourceFile success");
    const data = { sceneDsl: withFiles(sceneDsl, uploaded), uploadFiles };
    const type = TemplateKind.SCENE_SYNCHRON;
    await customTemplateApi.createTemplate({ type, name: scene.name, data });
    monitorHolder.monitor?.sendEvent(SceneSyncEvent.SYNC_UPLOAD_SCENE, {
      et: TrackEventType.OTHER,
      c1: sceneDsl.id,
      c2: Date.now() - start,
    });
    // A stop that arrives while the template is being created does not take it back, and the
    // result is still true. The comparison keeps a newer upload from being cleared here.
    if (current === handle) current = undefined;
    return true;
  } catch (error) {
    rendererLogger.error("[uploadScene] fail", error);
    return fail(FAILED);
  }
}

/** Whether one was under way. */
export function stopSceneUpload(): boolean {
  const stopped = current;
  // Cleared before the handle is stopped, so the ending run no longer takes itself for the current
  // one and reports no failure.
  current = undefined;
  stopped?.stopUpload();
  return stopped !== undefined;
}

async function uploadSourceFile(
  handle: UploadFileHandle,
  sceneDsl: KeptScene & { name: string },
  uploadFiles: Readonly<Record<string, string>>,
  store: StreamSynchronStore,
): Promise<readonly UploadedFile[] | undefined> {
  const entries = Object.entries(uploadFiles).map(([id, filePath]): FileToUpload => ({
    id,
    filePath,
  }));
  const sorted = handle.addUploadData(entries, { maxSize: store.uploadFileMaxSizeKb });
  if (!sorted) return undefined;
  const { uploadFiles: fileList, overMaxFiles, lostFiles } = sorted;
  // Members of groups are named as well, since files are reported by the id of the layer that uses
  // them.
  const names = (sceneDsl.sourceList ?? [])
    .flatMap((source) => [source, ...(source.childSource ?? [])])
    .map(({ id, name = "" }) => [id, name] as const);
  store.uploadInfo = {
    ...store.uploadInfo,
    sceneDsl: { name: sceneDsl.name, names: new Map(names) },
    uploadState: SceneFileSyncState.RUNNING,
    fileList,
    uploadSourceCount: countSceneSources(sceneDsl),
  };
  // addUploadData leaves these out of its three lists, so without this they would never be
  // reported.
  const nameless = entries.filter(({ filePath }) => !filePath);
  for (const { id } of [...nameless, ...overMaxFiles, ...lostFiles])
    store.changeUploadList("otherfail", id);
  if (fileList.length === 0) {
    store.changeUploadList("success");
    // startUpload answers an empty list with undefined, which would count as a failure. Returning
    // here lets a scene be kept when it has no file to send.
    return [];
  }
  return handle.startUpload({
    filesList: fileList,
    // Outcomes are passed on one by one as they arrive; those turned down beforehand were reported
    // above.
    fileItemEnd: (kind, { id }) => store.changeUploadList(kind, id),
  });
}

/** With the addresses of its files; what has none stays behind. */
function withFiles(scene: KeptScene, uploaded: readonly UploadedFile[]): KeptScene {
  const files = new Map(uploaded.map((file) => [file.id, file]));
  // Works on members first, so a group loses only those that lack a file. If picture a got an
  // address and picture b an empty one, b is marked as failed and then filtered out, unless it
  // lies on the web by itself.
  const complete = (sources: readonly KeptSource[]): KeptSource[] =>
    sources
      .map((source) => {
        // Layers without an upload, such as cameras, find nothing here and keep their fields as
        // described.
        const file = files.get(source.id);
        return {
          ...source,
          childSource: complete(source.childSource ?? []),
          ...(file && {
            cdnHttpUrl: file.url,
            fileInfo: file.info,
            state: file.url ? SceneUploadState.UPLOAD_SUCCESS : SceneUploadState.UPLOAD_ERROR,
          }),
        };
      })
      .filter(isSyncableSource);
  // Builds new objects throughout; the description passed in stays unchanged.
  return { ...scene, sourceList: complete(scene.sourceList ?? []) };
}
