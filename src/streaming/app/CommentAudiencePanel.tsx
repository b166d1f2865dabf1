/*
 * Shows the lists in movedPanels.comments as tabs of one room panel and mounts a service module
 * for each of them, the hidden ones included. The modules report new comments and audience changes
 * through callbacks; these are turned into texts and pushed one by one to the audio playout.
 * Changes to a module's look are kept per page type and handed back to it as moduleParams. A click
 * on a viewer opens a separate window with that viewer and the current live's id.
 */
import { observer } from "mobx-react-lite";
import { useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MicroModuleName } from "#common/microModuleName.ts";
import { isValueOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { tellWindow, openWindow } from "#renderer/base/otherWindows.ts";
import { keepPanelLook, panelLook } from "#renderer/base/panelSettings.ts";
import { enteringTexts, publicTexts, spokenTexts } from "#renderer/remote/spokenTexts.ts";
import { RoomPanel } from "#streaming/app/RoomPanel.tsx";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { pushAudioPlayoutMessage } from "#streaming/audio/audioPlayoutControl.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { audiencePanel, commentPanel, type SpokenText, viewerPanel } from "#windows/livePanels.ts";

import css from "#streaming/app/StreamingApp.module.css";

/**
 * Keyed by the pageName of a list: which module fills its tab, and which window opens when it is
 * moved out.
 */
const parts = {
  [WindowType.COMMENT_PAGE]: { module: MicroModuleName.LIVE_NEW_COMMENT, window: commentPanel },
  [WindowType.ACTIVE_USER_PAGE]: {
    module: MicroModuleName.LIVE_ACTIVE_USER,
    window: audiencePanel,
  },
} as const;

/** What viewers say and who they are. Both go on while one of them is seen: the voice listens too. */
export const CommentAudiencePanel = observer(function CommentAudiencePanel() {
  const { comments: lists } = movedPanels;
  const [chosen, setChosen] = useState<string | null>(null);
  // Only the key is remembered, so a chosen list that disappears gives way to the first one and is
  // shown again if it returns. With no list at all the panel draws nothing.
  const seen = lists.find(({ key }) => key === chosen) ?? lists[0];
  if (!seen) return null;
  return (
    <RoomPanel
      id="pagePanelComment"
      parts={lists.map(({ key, label }) => ({ key, name: label }))}
      shown={seen.key}
      onShow={setChosen}
      onMoveOut={() => openWindow(parts[seen.pageName].window)}
    >
      {lists.map(({ key, label, pageName }) => (
        <div
          key={key}
          role="tabpanel"
          aria-label={label}
          hidden={key !== seen.key}
          className={css.voice}
        >
          <ServiceModule
            name={parts[pageName].module}
            properties={{
              theme: "dark",
              userId: appInfo.loginId,
              listMode: key,
              moduleParams: paramsOf(pageName),
              // The module passes the panel as an unknown value, so it is checked against
              // WindowType before it serves as a key for the kept look.
              handleModuleParamsChange(panel: unknown, params: object) {
                if (isValueOf(WindowType, panel)) keepPanelLook(panel, params);
              },
              handleUserItemClick: openViewer,
              onNewCommentsCallback: async (comments: unknown) =>
                speak(await spokenTexts(comments)),
              // Both sets of texts are joined before anything is pushed, so within one change the
              // public texts come ahead of those for entering viewers.
              onUserListChange: async (users: unknown) =>
                speak([...(await publicTexts()), ...enteringTexts(users)]),
            }}
          />
        </div>
      ))}
    </RoomPanel>
  );
});

/**
 * The fixed entries follow the kept look and therefore win over it: a kept theme is replaced by
 * "dark". For other pages than the audience the condition is false, and spreading false adds
 * nothing.
 */
const paramsOf = (page: WindowType) => ({
  [page]: {
    ...panelLook(page),
    theme: "dark",
    ...(page === WindowType.ACTIVE_USER_PAGE && {
      isDisabledUserDetailDrawer: true,
      vgateEnv: isPre() ? "pre" : "prod",
    }),
  },
});

function speak(texts: readonly SpokenText[]): void {
  for (const text of texts) pushAudioPlayoutMessage(text);
}

/** The window that shows one already shows the next. */
function openViewer(userInfo: { userNickname?: string }): void {
  // The viewer's window also opens without a current live; it then gets an empty live id.
  const liveId = rootStore().streaming.currentLiveDetail?.id ?? "";
  const mountData = { userId: appInfo.loginId, params: { userInfo, liveId, theme: "dark" } };
  openWindow(viewerPanel, mountData);
  tellWindow(viewerPanel, IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING, mountData);
}
