import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MicroModuleName } from "#common/microModuleName.ts";
import type { PanelLook } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { PanelWindow } from "#pages/livePanels/PanelWindow.tsx";
import { appInfo } from "#renderer/base/appInfo.ts";
import { watchHeap } from "#renderer/base/heapWatch.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { panelLook, withoutFunctions } from "#renderer/base/panelSettings.ts";
import { COMMENT_PAGES } from "#renderer/base/tables/liveRoom.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { spokenTexts } from "#renderer/remote/spokenTexts.ts";
import { commentPanel } from "#windows/livePanels.ts";

const workbench = workbenchOf(commentPanel);
const { type: windowType } = commentPanel;
const [list] = COMMENT_PAGES;

/** What viewers say, in a window of its own. It hands them on to the voice that reads them out. */
export function CommentPanel() {
  const [look, setLook] = useState<PanelLook>();
  useEffect(() => {
    void mountArguments.then(({ pageData, webContentId }) => {
      setLook({ ...panelLook(windowType), ...pageData });
      workbench.say(IpcChannel.OPEN_WINDOW, { windowType, params: {}, webContentId });
    });
    return watchHeap({
      tag: "CommentPage",
      key: StoreKey.COMMENTPAGE_HEAP_MEM,
      every: 60_000,
      reload: () => tellMain(IpcChannel.RELOAD_WINDOW, { type: windowType }),
    });
  }, []);
  if (!look) return null;
  return (
    <PanelWindow
      title="评论"
      modules={[MicroModuleName.LIVE_NEW_COMMENT]}
      userId={textOf(look["userId"])}
      look={look}
      opacity={60}
      properties={() => ({
        userId: appInfo.loginId,
        theme: "dark",
        listMode: list.key,
        lists: [list],
        moduleParams: { [windowType]: look },
        handleModuleParamsChange(panel: string, params: object) {
          if (panel === windowType) setLook((before) => ({ ...before, ...params }));
          workbench.say(IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING, {
            windowType,
            params: withoutFunctions(params),
          });
        },
        async onNewCommentsCallback(comments: unknown) {
          for (const info of await spokenTexts(comments))
            workbench.say(IpcChannel.EVENT_AUDIO_PLAYOUT_SET_TEXT, { info });
        },
      })}
    />
  );
}
