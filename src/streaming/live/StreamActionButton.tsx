import { Button, Group } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { labelOfState } from "#common/streamState.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { footerAction } from "#streaming/live/footerAction.ts";
import { beginChoice } from "#streaming/live/operationTimes.ts";
import { confirmPauseOrStopLive, confirmStopLive } from "#streaming/live/session/endLive.ts";
import { continueLive, startLive } from "#streaming/live/session/startLive.ts";
import { delayCountdown } from "#streaming/state/delayStream.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const logged = clickLog("streaming");
/** Where there is little room the volumes give way. */
const WHOLE = { flex: "none" } as const;

/** The next step of the live. On air it is an ordinary grey one: nothing invites to end the show. */
export const StreamActionButton = observer(function StreamActionButton() {
  const { streaming } = useStore();
  const { streamingStatus } = startedEngine();
  const live = streaming.currentLiveDetail;
  const action = footerAction({
    roomStatus: live?.roomStatus,
    hasLive: live !== undefined,
    hasLiveList: streaming.hasLiveList,
    streamingStatus,
    isReturning: onAir.isWanted && !onAir.isBusy,
    delaySeconds: delayCountdown.streamDelayCountdownSecond,
  });
  useEffect(() => {
    const state = labelOfState(streamingStatus);
    rendererLogger.info("[footer]footer status:", live?.roomStatus, state, action.kind);
  }, [live?.roomStatus, streamingStatus, action.kind]);
  const common = { size: "lg", loading: onAir.isBusy, style: WHOLE } as const;
  switch (action.kind) {
    case "choose":
      if (!pageState.areLivesKnown) return null; // it would change its word
      return (
        <Button
          {...common}
          data-guide-target="select-or-create-live-action-btn"
          {...logged("footer__steam-action-btn")}
          variant="filled"
          disabled={action.disabled}
          onClick={() => {
            beginChoice();
            pageState.setSelectorVisible(true);
          }}
        >
          {action.text}
        </Button>
      );
    case "start":
      return (
        <Button
          {...common}
          variant="filled"
          onClick={() => void startLive()}
          {...logged("footer__liJiKaiBo", "liJiKaiBo", "立即开播")}
        >
          立即开播
        </Button>
      );
    case "countdown":
      return (
        <Button
          {...common}
          onClick={() => void confirmPauseOrStopLive()}
          {...logged("footer__zhiBoDaoJiShiS", "zhiBoDaoJiShiS", "直播倒计时S")}
        >
          直播倒计时 {action.seconds}S
        </Button>
      );
    case "stop":
      return (
        <Button
          {...common}
          onClick={() => void confirmPauseOrStopLive()}
          {...logged("footer__zanTing/JieShuZhiBo", "zanTing/JieShuZhiBo", "暂停/结束直播")}
        >
          暂停/结束直播
        </Button>
      );
    case "continue":
      if (onAir.isBusy) return <Busy />;
      return (
        <Group gap={24} wrap="nowrap" style={WHOLE}>
          <Button
            {...common}
            variant="light"
            color="red"
            onClick={() => void confirmStopLive()}
            {...logged("footer__jieShuZhiBo", "jieShuZhiBo", "结束直播")}
          >
            结束直播
          </Button>
          <Button
            {...common}
            variant="filled"
            onClick={() => void continueLive()}
            {...logged("footer__jiXuZhiBo", "jiXuZhiBo", "继续直播")}
          >
            继续直播
          </Button>
        </Group>
      );
    case "none":
      return <Busy />;
  }
});

function Busy() {
  return <Button size="lg" loading aria-label="请稍候" style={{ minWidth: 148 }} />;
}
