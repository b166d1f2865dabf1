import { Anchor, FocusTrap, Modal, Progress } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { SceneFileSyncState } from "#renderer/base/tables/sceneSync.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Hint } from "#renderer/ui/Hint.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { getSceneListByClouds } from "#streaming/direction/cloudScenes/cloudSceneList.ts";
import { stopSceneUpload, uploadScene } from "#streaming/direction/cloudScenes/uploadScene.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import {
  streamSynchronStore as store,
  type UploadInfo,
} from "#streaming/state/streamSynchronStore.ts";

const TIPS_READ = StoreKey.HIDE_SYNCHRON_UPLOAD_SCENE_TIPS;
const MOST_SCENES = 5;
const RESET_AFTER = 30;
const megabytes = () => store.uploadFileMaxSizeKb / 1024;

/** Keeps the chosen scene at the service, and shows how far it is. */
export const UploadSceneDialog = observer(function UploadSceneDialog() {
  /** It waits behind no other: one question at a time. */
  const [isAsked, setAsked] = useState(() => localStore.isOn(TIPS_READ));
  useEffect(() => {
    const left = new AbortController();
    void begin(left.signal, () => setAsked(true));
    return () => left.abort();
  }, []);
  const { uploadInfo, uploadSceneName } = store;
  const { total, done, text } = progressOf(uploadInfo);
  return (
    <Modal
      opened={isAsked}
      size={360}
      closeOnClickOutside={false}
      closeOnEscape={false}
      onClose={close}
      title={
        <>
          上传场景
          <Hint>{`上传图片、视频元素，以及层级和相关设置。${megabytes()}MB以上的元素将无法上传。`}</Hint>
        </>
      }
    >
      <FocusTrap.InitialFocus /> {/* else its hint would have it */}
      <div className="cut">{uploadSceneName}</div>
      {uploadInfo.sceneDsl && total > 0 && (
        <>
          <Progress value={(100 * done) / total} my="sm" />
          <div className="label">{text}</div>
        </>
      )}
    </Modal>
  );
});

function progressOf(info: UploadInfo): { total: number; done: number; text: string } {
  const { uploadSourceCount: total, fileList, successIdList, otherErrorIdList, failIdList } = info;
  // what needed no file is there from the start
  const done = successIdList.length + total - fileList.length - otherErrorIdList.length;
  const names = [...failIdList, ...otherErrorIdList].map((id) => info.sceneDsl?.names.get(id));
  const texts: Record<SceneFileSyncState, string> = {
    [SceneFileSyncState.SUCCESS]: `${total}/${total}个元素上传成功，可在元素同步管理里下载`,
    [SceneFileSyncState.FAIL]: `${done}/${total}个元素上传成功，${names.join("，")}上传失败，请手动添加`,
    [SceneFileSyncState.RUNNING]: `${done}/${total}个元素正在上传，如关闭弹窗将自动取消上传`,
    [SceneFileSyncState.ERROR]: "上传失败，请关掉窗口重试",
    [SceneFileSyncState.NORMAL]: "",
  };
  return { total, done, text: texts[info.uploadState] };
}

/** `left`: the host has closed the dialog. */
async function begin(left: AbortSignal, show: () => void): Promise<void> {
  const { oss } = rootStore();
  const scene = startedEngine().findSceneByName(store.uploadSceneName);
  if (!scene) {
    show();
    toast.info("上传错误,场景id不能为空");
    return;
  }
  if (!(await hasReadTips())) {
    store.changeUploadDialog(false);
    return;
  }
  show();
  await getSceneListByClouds();
  if (left.aborted) return; // before anything was sent
  if (store.cloudsSceneList.length >= MOST_SCENES) {
    store.changeUploadDialog(false);
    store.changeSynchronDialog(false);
    const key = "cloud-scenes-full";
    const manage = () => {
      toast.close(key);
      store.changeSynchronDialog(true);
    };
    toast.error(
      <>
        最多支持保存5条场景记录，当前已达上传上限，请删除后再次上传{" "}
        <Anchor onClick={manage}>去管理</Anchor>
      </>,
      { key },
    );
    return;
  }
  await uploadScene({ scene, ossStore: oss, streamSynchronStore: store });
  await getSceneListByClouds();
}

async function hasReadTips(): Promise<boolean> {
  if (localStore.isOn(TIPS_READ)) return true;
  const answer = await confirm({
    title: "场景同步",
    width: 360,
    content: `此功能可以上传当前场景下的${megabytes()}MB大小以下的图片视频元素以及对应的位置和设置，上传完成后可以前往您同一账号的另外一台电脑上进行同步。`,
    subContent: "上传元素期间不支持对元素进行编辑操作。",
    checkboxText: "不再提示",
    checkboxStorageKey: TIPS_READ,
    okText: "确认",
    showCancel: true,
    cancelText: "取消",
  });
  const isRead = answer === DialogResult.confirm;
  if (!isRead) localStore.set(TIPS_READ, false); // the box was ticked for nothing
  return isRead;
}

function close(): void {
  const isRunning = store.uploadInfo.uploadState === SceneFileSyncState.RUNNING;
  store.uploadDialogShow = false;
  if (isRunning && stopSceneUpload()) toast.error("上传已取消");
  setTimeout(() => store.changeUploadDialog(false), RESET_AFTER);
}
