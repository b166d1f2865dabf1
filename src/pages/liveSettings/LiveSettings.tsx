import { Tabs } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { type ReactNode, useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isOnAirSoon } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";
import { PicturePanel } from "#pages/liveSettings/PicturePanel.tsx";
import { PushPanel } from "#pages/liveSettings/PushPanel.tsx";
import { isRapidModeAvailable } from "#pages/liveSettings/rapidMode.ts";
import { ProgramPanel, PureFlowPanel, RoomPanel } from "#pages/liveSettings/RoomPanel.tsx";
import {
  type PanelProps,
  type SettingsStore,
  workbench,
} from "#pages/liveSettings/settingsStore.ts";
import { SoundPanel } from "#pages/liveSettings/SoundPanel.tsx";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/liveSettings/LiveSettings.module.css";

/** How the live is streamed. Each change holds at once, and at the next start. */
export const LiveSettings = observer(function LiveSettings({ store }: { store: SettingsStore }) {
  useEffect(
    () => workbench.on({ [IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]: store.takePlainProducts }),
    [store],
  );
  const [status] = useStoreValue(localStore, StoreKey.CURRENT_STREAMING_STATUS);
  const [hasRapidMode] = useState(isRapidModeAvailable);
  const [delayed] = useStoreValue(localStore, StoreKey.ENABLE_PUSH_DELAY_STREAM);
  const hasDelay = isSameString(delayed, true);
  const panel: PanelProps = {
    store,
    isLocked: isOnAirSoon(status),
  };
  const pushTarget = `global-setting-detail-streaming${hasRapidMode ? "-for-rapid-mode" : ""}`;

  const panels: Record<string, ReactNode> = {
    视频: <PicturePanel {...panel} />,
    音频: <SoundPanel {...panel} />,
    推流: (hasDelay || hasRapidMode) && (
      <PushPanel {...panel} hasDelay={hasDelay} hasRapidMode={hasRapidMode} />
    ),
    讲解设置: store.setting.hasPureFlow && <PureFlowPanel {...panel} />,
    直播间: <RoomPanel {...panel} />,
    自定义设置: <ProgramPanel {...panel} />,
  };
  const shown = Object.entries(panels).filter(([, content]) => content);
  return (
    <WindowFrame>
      <Tabs className={css.body} orientation="vertical" variant="side" defaultValue="视频">
        <Tabs.List>
          {shown.map(([name]) => (
            <Tabs.Tab
              key={name}
              value={name}
              {...(name === "推流" && { "data-guide-target": pushTarget })}
            >
              {name}
            </Tabs.Tab>
          ))}
        </Tabs.List>
        {shown.map(([name, content]) => (
          <Tabs.Panel key={name} value={name} className={css.panel}>
            {content}
          </Tabs.Panel>
        ))}
      </Tabs>
    </WindowFrame>
  );
});
