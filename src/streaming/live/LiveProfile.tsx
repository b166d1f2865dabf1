import { PencilSimpleIcon } from "@phosphor-icons/react";
import dayjs from "dayjs";
import { observer } from "mobx-react-lite";

import { LiveRoomStatus } from "#common/live/liveRoomStatus.ts";
import { isLive } from "#common/stream/streamState.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { OnAir } from "#renderer/ui/OnAir.tsx";
import { useNow } from "#renderer/ui/useNow.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/LiveProfile.module.css";

/** Which live this is, and whether viewers see it. */
export const LiveProfile = observer(function LiveProfile() {
  const { streaming } = useStore();
  const live = streaming.currentLiveDetail;
  if (!live) return null;
  const isOn = isLive(streaming.streamSdk?.streamingStatus);
  const { isInterrupted } = liveSession;
  // a start is under way until the stream runs: nobody has paused yet
  const isPaused = live.roomStatus === LiveRoomStatus.LIVING && !liveSession.isBusy;
  return (
    <header className={css.profile}>
      {live.coverImg && <img src={live.coverImg} alt="" />}
      <div className="grow">
        <div className={css.title}>
          <h1 className="cut">{live.title}</h1>
          <IconButton
            icon={PencilSimpleIcon}
            label="编辑"
            onClick={() => pageState.setEditVisible(true)}
          />
        </div>
        <div className={`label cut ${css.facts}`}>
          {live.location && <span>当前位置: {live.location}</span>}
          {live.startTime && (
            <span>开播时间:{dayjs(live.startTime).format("YYYY/MM/DD HH:mm:ss")}</span>
          )}
        </div>
      </div>
      {(isOn || isPaused) && (
        <OnAir paused={!isOn || isInterrupted}>
          {!isOn && "直播已暂停"}
          {isOn && (isInterrupted ? "推流已中断" : <OnAirFor since={live.startTime} />)}
        </OnAir>
      )}
    </header>
  );
});

function OnAirFor({ since }: { since: number | undefined }) {
  const now = useNow(10_000);
  if (!since || since > now) return "直播中";
  const minutes = Math.floor((now - since) / 60_000);
  const hours = Math.floor(minutes / 60);
  return `直播中·${hours > 0 ? `${hours}小时` : ""}${minutes % 60}分钟`;
}
