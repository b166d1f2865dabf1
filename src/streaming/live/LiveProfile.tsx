import { Popover } from "@mantine/core";
import { PencilSimpleIcon, ShareNetworkIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { pad2, formatMoment } from "#renderer/base/formats.ts";
import { localStore } from "#renderer/base/stores.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { OnAirSign, OnlyHimself } from "#renderer/ui/OnAirSign.tsx";
import { QrCode } from "#renderer/ui/QrCode.tsx";
import { useNow } from "#renderer/ui/useNow.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { streamWords } from "#streaming/state/streamWords.ts";

import css from "#streaming/live/LiveProfile.module.css";

/** Which live this is, and whether viewers see it. */
export const LiveProfile = observer(function LiveProfile() {
  const { streaming } = useStore();
  const live = streaming.currentLiveDetail;
  if (!live) return null;
  const { sign } = streamWords();
  return (
    <header className={css.profile}>
      {live.coverImg && <img src={live.coverImg} alt="" />}
      <div className="grow">
        <div className={css.title}>
          <h1 className="cut">{live.title}</h1>
          {localStore.isOn(StoreKey.ENABLE_NEW_LIVE_EDIT) && (
            <IconButton
              icon={PencilSimpleIcon}
              label="编辑"
              onClick={() => pageState.setEditVisible(true)}
            />
          )}
          <ShareCode liveId={live.id} />
        </div>
        <div className={`label cut ${css.facts}`}>
          {live.location && <span>当前位置: {live.location}</span>}
          {live.startTime && <span>开播时间:{formatMoment(live.startTime)}</span>}
          {onAir.isSeen && streaming.hotStreamInfo && (
            <span className={css.line}>
              重保场次: {streaming.hotStreamIsMain ? "主路" : "备路"}
            </span>
          )}
        </div>
      </div>
      {live.onlyPrivacy ? (
        <OnlyHimself isOn={sign?.isOn ?? false}>
          {sign && !sign.isOn && `·${sign.text}`}
          {sign?.isTimed && <Running since={live.startTime} />}
        </OnlyHimself>
      ) : (
        sign && (
          <OnAirSign paused={!sign.isOn}>
            {sign.text}
            {sign.isTimed && <Running since={live.startTime} />}
          </OnAirSign>
        )
      )}
    </header>
  );
});

/** Where viewers watch, for the phone of whoever stands beside the host. */
function ShareCode({ liveId }: { liveId: string }) {
  const query = new URLSearchParams({
    id: liveId,
    livesource: "anchor_pc_share",
    kpt: "a2141.live_waitou",
  });
  return (
    <Popover position="bottom-start" shadow="md">
      <Popover.Target>
        <IconButton icon={ShareNetworkIcon} label="分享" />
      </Popover.Target>
      <Popover.Dropdown className={css.share}>
        <QrCode
          text={`${settings.pageAddress}/orvlive/video.html?${query}`}
          size={160}
          label="直播间二维码"
        />
        请使用OrvessaAPP扫码预览直播间
      </Popover.Dropdown>
    </Popover>
  );
}

const Running = observer(function Running({ since }: { since: number | undefined }) {
  const { cdnTimeGap } = useStore().streaming;
  const now = useNow(10_000) + cdnTimeGap;
  if (!since || since > now) return null;
  const minutes = Math.floor((now - since) / 60_000);
  return `·${Math.floor(minutes / 60)}小时${pad2(minutes % 60)}分钟`;
});
