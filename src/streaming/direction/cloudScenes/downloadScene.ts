/*
 * Drives the download of one cloud scene's files, its cancellation, and the removal of the scene.
 * A download passes its guards first, then hands a file list to the shared task runner, whose
 * callbacks write progress into the store under the scene's id. Starting and stopping derive the
 * same task key from the template, which is how a stop finds its task. Removal ends a running
 * download before it calls the service, and takes the scene off the store's list only once the
 * service has confirmed.
 */
import { DialogResult } from "#common/dialogResult.ts";
import { DownloadFileState, DownloadTaskState } from "#common/downloadTask.ts";
import { StoreKey } from "#common/storeKey.ts";
import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { downloadTasks } from "#renderer/base/downloadTasks.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { SceneDownloadState, SceneSyncEvent } from "#renderer/base/tables/sceneSync.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  checkLocalSceneIdList,
  templateOf,
} from "#streaming/direction/cloudScenes/cloudSceneList.ts";
import { listSceneCdnFiles, sceneTaskKey } from "#streaming/direction/cloudScenes/keptScene.ts";
import {
  type CloudScene,
  streamSynchronStore as store,
} from "#streaming/state/streamSynchronStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const { NORMAL, START_DOWNLOAD, IS_DOWNLOAD, WAIT_S } = SceneDownloadState;
const BROKEN = "下载错误，请重试";

/** Fetches a scene's files into the host's folder. */
export function downloadSceneFile(scene: CloudScene): void {
  const start = Date.now();
  if (!store.targetLocalPath) {
    toast.error("暂未选择下载路径");
    store.synchronFilePathDialogShow = true;
    return;
  }
  if (!localStore.get(StoreKey.SUPPORT_SERVER_PORT)) {
    toast.error("进程错误，请稍后再试");
    return;
  }
  const template = templateOf(scene);
  if (!template) {
    toast.error("场景错误");
    return;
  }
  const { id } = scene;
  const taskId = sceneTaskKey(template);
  // The key serves as task id and as folder name: template 7 with rule id 9 gives "7_9". The check
  // for files already on disk builds its folder name from the same key, so the two must stay in
  // step.
  const targetDir = `${store.targetLocalPath}/${taskId}`;
  const files = listSceneCdnFiles(template.rule.sourceList ?? [], targetDir);
  // Emptying the list here makes a repeated download count from nothing again.
  store.changeRule(id, { synchronState: START_DOWNLOAD, loadedFileList: [] });
  // A set, so a file that is reported finished twice counts once; the store gets a new array for
  // each report.
  const loaded = new Set<string>();
  const task = { taskId, targetDir, files: files.map((file) => ({ ...file })) };
  downloadTasks.startTask(task, {
    stateChange(state) {
      if (state === DownloadTaskState.RUNNING) {
        store.changeRule(id, { synchronState: IS_DOWNLOAD });
        toast.success("下载中");
      } else if (state === DownloadTaskState.STOP) {
        store.changeRule(id, { synchronState: NORMAL });
        toast.success("下载已取消");
      } else if (state === DownloadTaskState.ERROR) {
        store.changeRule(id, { synchronState: NORMAL });
        toast.warning(BROKEN, { key: BROKEN });
      }
    },
    supportFileStateChange(file) {
      if (file.state !== DownloadFileState.FINISHED) return;
      loaded.add(file.id);
      store.changeRule(id, { loadedFileList: [...loaded] });
    },
    successCb({ errorTask, stopTask }) {
      // Whole means that nothing failed and nothing was stopped. One failed and no stopped file
      // gives 1, so the scene returns to NORMAL with a warning; with stopped files there is no
      // warning here, because the STOP state has its own message.
      const isWhole = errorTask.length + stopTask.length === 0;
      store.changeRule(id, { synchronState: isWhole ? WAIT_S : NORMAL });
      if (isWhole) {
        rendererLogger.info("[downloadSceneFile] success");
        toast.success("下载完成");
        store.changeDownRedPoint(true);
      } else if (stopTask.length === 0) toast.warning(BROKEN, { key: BROKEN });
      void checkLocalSceneIdList(id); // says what is really there
      monitorHolder.monitor?.sendEvent(SceneSyncEvent.SYNC_DOWNLOAD_SCENE_FILE, {
        et: TrackEventType.OTHER,
        c1: id,
        c2: Date.now() - start,
      });
    },
  });
}

export function stopSceneDownload(scene: CloudScene): void {
  const template = templateOf(scene);
  if (template) downloadTasks.stopTask(sceneTaskKey(template));
}

export async function deleteSynchronScene(scene: CloudScene): Promise<void> {
  const { id, name } = scene;
  // Looks the scene up anew on each call, since the list and its states can change while the
  // dialog or the service is awaited.
  const listed = () => store.cloudsSceneList.find((one) => one.id === id);
  const isDownloading = () => listed()?.rule.synchronState === IS_DOWNLOAD;
  const answer = await confirm({
    title: "提醒",
    width: 360,
    height: -1,
    content: isDownloading()
      ? `您正在下载“${name}”，删除后将自动终止下载，确认删除“${name}”吗？`
      : `删除后已上传场景不可恢复,确认删除“${name}”吗?`,
    okText: "确认",
    showCancel: true,
    cancelText: "取消",
    danger: true,
  });
  if (answer !== DialogResult.confirm) return;
  // Asked again after the dialog: the download may have ended, or begun, while it stood open.
  if (isDownloading()) stopSceneDownload(scene);
  try {
    const { result } = await customTemplateApi.deleteTemplate({ id });
    // The service answers in text, so a refusal is thrown to share the path of a failed call.
    if (result !== "true") throw new Error(result);
  } catch (error) {
    rendererLogger.info("[deleteSynchronScene]fail", id, error);
    toast.error("删除失败");
    return;
  }
  if (listed()) {
    store.cloudsSceneList = store.cloudsSceneList.filter((one) => one.id !== id);
    toast.success("删除成功");
  } else {
    rendererLogger.info(`[deleteSynchronScene]fail ${id} is null`);
    toast.error("删除失败,未找到场景");
  }
}
