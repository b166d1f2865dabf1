import { Button, Modal, TextInput } from "@mantine/core";
import { CloudIcon, FolderIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { formatMoment } from "#renderer/base/formats.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { SceneDownloadState } from "#renderer/base/tables/sceneSync.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  checkLocalSceneIdList,
  getSceneListByClouds,
} from "#streaming/direction/cloudScenes/cloudSceneList.ts";
import {
  deleteSynchronScene,
  downloadSceneFile,
  stopSceneDownload,
} from "#streaming/direction/cloudScenes/downloadScene.ts";
import { onAddSceneByDsl } from "#streaming/direction/cloudScenes/restoreScene.ts";
import {
  type CloudScene,
  streamSynchronStore as store,
} from "#streaming/state/streamSynchronStore.ts";

import css from "#streaming/direction/cloudScenes/cloudScenes.module.css";

const RESET_AFTER = 30;

/** The host's scenes at the service: fetched, taken over, deleted. */
export const SyncScenesDialog = observer(function SyncScenesDialog() {
  const list = useFetching(
    "[sync-scenes]list",
    async () => {
      if (!(await getSceneListByClouds(true))) throw new Error("The scenes have not come.");
      return true;
    },
    () => "场景列表获取失败，请检查网络后重试",
  );
  return (
    <Modal
      opened
      size={560}
      closeOnClickOutside={false}
      closeOnEscape={false}
      onClose={close}
      title="场景同步"
    >
      <div className={css.intro}>
        <span className="grow label">在新的场景同步图片和视频元素，以及层级和相关设置。</span>
        <Button
          size="xs"
          mr={-10}
          variant="subtle"
          leftSection={<FolderIcon size={16} />}
          onClick={() => {
            store.synchronFilePathDialogShow = true;
          }}
        >
          下载路径
        </Button>
      </div>
      <div className={css.list}>
        <Fetched
          from={list}
          ghosts={
            <Ghosts count={3}>
              <GhostBlock height={52} />
            </Ghosts>
          }
        >
          {() =>
            store.cloudsSceneList.length > 0 ? (
              store.cloudsSceneList.map((scene) => <CloudSceneRow key={scene.id} scene={scene} />)
            ) : (
              <Empty sign={CloudIcon}>暂无已上传的场景</Empty>
            )
          }
        </Fetched>
      </div>
    </Modal>
  );
});

function close(): void {
  store.synchronDialogShow = false;
  setTimeout(() => store.changeSynchronDialog(false), RESET_AFTER);
}

const { NORMAL, START_DOWNLOAD, IS_DOWNLOAD, WAIT_S } = SceneDownloadState;

const actions: Partial<
  Record<SceneDownloadState, readonly [text: string, act?: (scene: CloudScene) => unknown]>
> = {
  [NORMAL]: ["下载场景", downloadSceneFile],
  [START_DOWNLOAD]: ["初始化"],
  [IS_DOWNLOAD]: ["终止下载", stopSceneDownload],
  [WAIT_S]: ["同步场景", (sceneDsl) => onAddSceneByDsl({ sceneDsl })],
};

function CloudSceneRow({ scene }: { scene: CloudScene }) {
  const { name, gmtModified, rule } = scene;
  const { sourceCount, downloadCount, loadedFileList, synchronState } = rule;
  const done = sourceCount - downloadCount + loadedFileList.length;
  const counts = {
    [NORMAL]: ` | ${sourceCount}个元素`,
    [WAIT_S]: ` | ${sourceCount}个元素`,
    [IS_DOWNLOAD]: ` | ${done}/${sourceCount}个元素下载中...`,
  } as Partial<Record<SceneDownloadState, string>>;
  const [text, act] = actions[synchronState] ?? [];
  return (
    <div className={css.row}>
      <div className="grow">
        <div className="cut">{name}</div>
        <div className="label">
          {formatMoment(gmtModified)}
          {counts[synchronState]}
        </div>
      </div>
      {text && (
        <Button
          size="xs"
          loading={!act}
          onClick={() => {
            if (store.checkIsStreaming()) toast.error("推流过程中无法操作，请停止推流后重试");
            else act?.(scene);
          }}
        >
          {text}
        </Button>
      )}
      <Button size="xs" color="red" variant="light" onClick={() => void deleteSynchronScene(scene)}>
        删除
      </Button>
    </div>
  );
}

/** Where the scenes' files go. */
export const SceneFolderDialog = observer(function SceneFolderDialog() {
  return (
    <Modal
      opened
      size={360}
      title="下载路径"
      onClose={() => {
        store.synchronFilePathDialogShow = false;
      }}
    >
      <div className={css.intro}>
        <TextInput
          className="grow"
          readOnly
          aria-label="下载路径"
          value={store.targetLocalPath}
          placeholder="请选择素材下载路径"
        />
        <Button onClick={() => void chooseFolder()}>选择路径</Button>
      </div>
    </Modal>
  );
});

async function chooseFolder(): Promise<void> {
  if (store.isDownLoading) {
    toast.error("当前正在下载中，无法修改下载地址");
    return;
  }
  const event = WindowEvent.SCENE_CHOICE_TARGET_DIR_PATH;
  const chosen = await askMain(IpcChannel.CHOICE_TARGET_DIR_PATH_BY_DIALOG, { event });
  const [path] = chosen ?? [];
  if (!path) return;
  store.changeTargetLocalPath(path);
  void checkLocalSceneIdList();
}
