import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MicroModuleName } from "#common/microModuleName.ts";
import type { PanelLook } from "#common/storedValues.ts";
import { textOf } from "#common/text.ts";
import { PanelWindow, useCurrentLive } from "#pages/livePanels/PanelWindow.tsx";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { openWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { panelLook, withoutFunctions } from "#renderer/base/panelSettings.ts";
import { COMMENT_PAGES } from "#renderer/base/tables/liveRoom.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { audiencePanel, viewerPanel } from "#windows/livePanels.ts";

const workbench = workbenchOf(audiencePanel);
const { type: windowType } = audiencePanel;
const list = COMMENT_PAGES[1];

/** Who watches, in a window of its own. */
export function AudiencePanel() {
  const [look, setLook] = useState<PanelLook>();
  const liveId = useCurrentLive();
  useEffect(() => {
    void mountArguments.then(({ pageData, webContentId }) => {
      setLook({ ...panelLook(windowType), ...pageData });
      workbench.say(IpcChannel.OPEN_WINDOW, { windowType, webContentId });
    });
  }, []);
  if (!look) return null;
  const userId = textOf(look["userId"]) || appInfo.loginId;
  const theme = "dark";
  const handleUserItemClick = (userInfo: object) => openViewer(userInfo, liveId);
  return (
    <PanelWindow
      title="实时观众"
      modules={[MicroModuleName.LIVE_ACTIVE_USER, MicroModuleName.LIVE_NEW_COMMENT]}
      look={look}
      properties={(modules) => ({
        userId,
        theme,
        listMode: list.key,
        lists: [list],
        handleUserItemClick,
        moduleParams: {
          [windowType]: {
            theme,
            isDisabledUserDetailDrawer: true,
            handleUserItemClick,
            vgateEnv: isPre() ? "pre" : "prod",
            ...look,
            liveId,
          },
        },
        onlineUserModule: modules[MicroModuleName.LIVE_ACTIVE_USER]?.url[0],
        handleModuleParamsChange(panel: string, params: object) {
          if (panel === windowType) setLook((before) => ({ ...before, ...params }));
          workbench.say(IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING, {
            windowType,
            params: withoutFunctions(params),
          });
        },
      })}
    />
  );
}

/** The window that shows one already shows the next. */
function openViewer(userInfo: object, liveId: string): void {
  const params = { userInfo, liveId, theme: "dark" };
  const mountData = { userId: appInfo.loginId, params };
  openWindow(viewerPanel, mountData);
  tellWindow(viewerPanel, IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING, mountData);
}
