import { useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { guardClosing } from "#platform/desktop/page/windowFrame.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";

import css from "#pages/streamingContainer/Container.module.css";

/** The frame that carries the workbench where its own window cannot be drawn into. */
export function Container() {
  useEffect(() => {
    void mountArguments.then(({ pageData }) => {
      rendererLogger.info(IpcChannel.WINDOW_ONMOUNT_ARGS, JSON.stringify(pageData));
      openWindow({ type: WindowType.STREAMING }, pageData);
    });
    return guardClosing(mayClose);
  }, []);
  return (
    <div className={`window ${css.container}`}>
      <CommonHeader type={WindowType.STREAMING_CONTAINER} />
    </div>
  );
}

function mayClose(): boolean {
  const refusal = reasonToStay();
  if (refusal) {
    // the workbench covers this window: the host reads it there
    const confirmData = { content: refusal, okText: "确定", showCancel: false, canOverride: true };
    tellMain(IpcChannel.SHOW_CONFIRM, { type: "dialog-modal", confirmData });
    return false;
  }
  const isDegrade = localStore.get(StoreKey.CURRENT_NATIVE_RENDER_DEGRADE);
  if (isDegrade !== undefined) localStore.set(StoreKey.NATIVE_RENDER_DEGRADE, isDegrade);
  return true;
}
