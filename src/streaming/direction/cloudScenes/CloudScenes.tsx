import { Indicator } from "@mantine/core";
import { CloudArrowDownIcon, CloudIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { IconButton } from "#renderer/ui/IconButton.tsx";
import {
  SceneFolderDialog,
  SyncScenesDialog,
} from "#streaming/direction/cloudScenes/SyncScenesDialog.tsx";
import { UploadSceneDialog } from "#streaming/direction/cloudScenes/UploadSceneDialog.tsx";
import { streamSynchronStore as store } from "#streaming/state/streamSynchronStore.ts";

/** Beside the scenes' tabs: the way to those that follow the account. */
export const CloudScenesButton = observer(function CloudScenesButton() {
  if (!store.enableSyncScene) return null;
  return (
    <Indicator color="red" size={6} offset={6} disabled={!store.downLoadingRedPoint}>
      <IconButton
        icon={store.isDownLoading ? CloudArrowDownIcon : CloudIcon}
        label="场景同步"
        on={store.isDownLoading}
        onClick={() => store.changeSynchronDialog(true)}
      />
    </Indicator>
  );
});

export const CloudSceneDialogs = observer(function CloudSceneDialogs() {
  return (
    <>
      {store.uploadDialogShow && <UploadSceneDialog />}
      {!store.uploadDialogShow && store.synchronDialogShow && <SyncScenesDialog />}
      {store.synchronFilePathDialogShow && <SceneFolderDialog />}
    </>
  );
});
