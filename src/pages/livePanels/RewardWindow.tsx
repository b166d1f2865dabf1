import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { PanelWindow, useCurrentLive } from "#pages/livePanels/PanelWindow.tsx";
import { safeJsonParse } from "#renderer/base/json.ts";
import { panelLook, withoutFunctions } from "#renderer/base/panelSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { REWARD_CARDS } from "#renderer/base/tables/liveRoom.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { GhostPage } from "#renderer/ui/Fetched.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import type { giftPanel } from "#windows/livePanels.ts";

/** One card of the gifts in a window of its own: what was given, or who gives most. */
export function RewardWindow(props: {
  panel: typeof giftPanel;
  card: (typeof REWARD_CARDS)[number];
}) {
  const { panel, card } = props;
  const { type: windowType } = panel;
  const [workbench] = useState(() => workbenchOf<typeof panel>(panel));
  const [look, setLook] = useState(() => panelLook(windowType));
  const [userId, setUserId] = useState<string>();
  const topicId = useTopic(useCurrentLive());
  useEffect(() => {
    void workbench.opened.then((opened) => {
      setUserId(opened.userId ?? "");
      workbench.say(IpcChannel.OPEN_WINDOW, { windowType, webContentId: workbench.ownId });
    });
  }, [workbench, windowType]);
  if (userId === undefined || topicId === undefined)
    return (
      <WindowFrame title={card.name}>
        <GhostPage />
      </WindowFrame>
    );
  return (
    <PanelWindow
      title={card.name}
      modules={[MicroModuleName.LIVE_NEW_REWARD]}
      userId={userId}
      look={look}
      properties={() => ({
        topicId,
        activeTab: card.key,
        moduleList: [card],
        inModule: true,
        params: look,
        handleParamsChange(params: object) {
          setLook((before) => ({ ...before, ...params }));
          workbench.say(IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING, {
            windowType,
            params: withoutFunctions(params),
            webContentId: workbench.ownId,
          });
        },
      })}
    />
  );
}

/** Under which the service tells of this live; nothing until it is known. */
function useTopic(liveId: string): string | undefined {
  const [found, setFound] = useState({ liveId: "", topic: "" });
  useEffect(() => {
    if (!liveId) return;
    const known = localStore.get(StoreKey.CURRENT_LIVE_DETAIL)?.topic ?? "";
    liveRoomApi.fetchLiveDetail({ liveId }).then(
      ({ liveInfoDOString = "" }) => {
        const live = safeJsonParse(liveInfoDOString) as { topic?: string } | undefined;
        setFound({ liveId, topic: live?.topic ?? known });
      },
      (error: unknown) => {
        rendererLogger.error("[RewardWindow]no live", error);
        setFound({ liveId, topic: known });
      },
    );
  }, [liveId]);
  return !liveId || found.liveId === liveId ? found.topic : undefined;
}
