import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MicroModuleName } from "#common/microModuleName.ts";
import type { PanelLook } from "#common/storedValues.ts";
import { PanelWindow } from "#pages/livePanels/PanelWindow.tsx";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import type { OpenedWith } from "#windows/contract.ts";
import { viewerPanel } from "#windows/livePanels.ts";

const workbench = workbenchOf(viewerPanel);

/** What the service knows of one viewer. */
export function ViewerPanel() {
  const [params, setParams] = useState<OpenedWith<typeof viewerPanel>["params"]>();
  useEffect(() => {
    void workbench.opened.then(({ params: given = {} }) => {
      setParams(given);
      workbench.say(IpcChannel.OPEN_WINDOW, { windowType: viewerPanel.type });
    });
    return workbench.on({
      [IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING](message) {
        rendererLogger.info("[active-user-detail]", IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING);
        setParams((before) => ({ ...before, ...message.params }));
      },
    });
  }, []);
  if (!params) return null;
  return (
    <PanelWindow
      title="用户详情"
      modules={[MicroModuleName.LIVE_ACTIVE_USER_DETAIL]}
      look={params as PanelLook}
      properties={() => params}
    />
  );
}
