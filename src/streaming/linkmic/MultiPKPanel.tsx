import { Loader } from "@mantine/core";
import { PhoneXIcon, ProjectorScreenIcon, SwordIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useState } from "react";
import { createPortal } from "react-dom";

import type { PkScoreDetail } from "#common/contests.ts";
import { PkStatus, InviteState } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { PREVIEW_WEBVIEW_LAYER_ID } from "#renderer/base/elementIds.ts";
import { DEFAULT_PK_SCORE_ICON, PK_RESULT_ART, PkResult } from "#renderer/base/tables/linkMic.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Unheard } from "#streaming/audio/Unheard.tsx";
import { Control } from "#streaming/linkmic/Control.tsx";
import { doLinkmicProjection, leaveRoom } from "#streaming/linkmic/memberActions.ts";
import { doStartMultiPk } from "#streaming/linkmic/multiPk.ts";
import { MultiPkStatus } from "#streaming/linkmic/MultiPkStatus.tsx";
import { pkResult } from "#streaming/linkmic/pkResult.ts";
import { type RankedHost, RankFrame } from "#streaming/linkmic/RankFrame.tsx";
import { InviteButton, KickButton, MuteButton } from "#streaming/linkmic/SeatButtons.tsx";
import { type LinkmicPeer, ownId } from "#streaming/state/linkmicStore.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import contest from "#streaming/linkmic/Contest.module.css";
import css from "#streaming/linkmic/Linkmic.module.css";

/** A room for several hosts who hold contests with each other. */
export const MultiPKPanel = observer(function MultiPKPanel() {
  const { linkmic, user } = useStore();
  const { linkmicPkStatus, linkmicGameInfo: game, linkmicPeersInfo, seats } = linkmic;
  const status = linkmicPkStatus?.pkStatus;
  const isOn = linkmic.isContestOn;
  const [ranked, setRanked] = useState<RankedHost>();
  const scores = game?.pkInfo?.gameResult?.anchorScoreDetailMap ?? {};
  const hasResult = status === PkStatus.PkStatus_Ending;
  // the last ones stay in sight between two rounds
  const areScoresShown = status !== undefined && (isOn || ownId() in scores);
  const badge = (userId: string, userNick: string) =>
    areScoresShown && (
      <ScoreBadge
        detail={scores[userId]}
        isWinner={hasResult && pkResult(scores, userId) === PkResult.WIN}
        onOpen={() => setRanked({ userId, userNick })}
      />
    );
  const resultOf = (userId: string) =>
    hasResult && (
      <img
        className={contest.art}
        src={PK_RESULT_ART[pkResult(scores, userId)].symbol}
        alt={PK_RESULT_ART[pkResult(scores, userId)].text}
      />
    );
  const layer = document.getElementById(PREVIEW_WEBVIEW_LAYER_ID);
  return (
    <>
      <MultiPkStatus />
      <div className={contest.own} data-over-preview>
        {badge(ownId(), user.userNick)}
        {resultOf(ownId())}
      </div>
      <ul className={css.seats}>
        {Array.from({ length: seats }, (_, index) => {
          const seat = linkmicPeersInfo[index];
          const userId = textOf(seat?.info?.userId);
          const nick = game?.linkageInfo?.userList?.find((one) => one.userId === userId)?.nick;
          const name = nick ?? textOf(seat?.info?.userNick);
          return (
            <li key={index} data-over-preview>
              <Seat seat={seat} index={index} name={name} isOn={isOn}>
                {userId && badge(userId, name)}
                {userId && seat?.source && resultOf(userId)}
              </Seat>
            </li>
          );
        })}
      </ul>
      <div className={css.controls} data-over-preview>
        {linkmic.isMultiLinkmicHost && (
          <Control
            icon={SwordIcon}
            log="MultiPKPanel__kaiShiPK"
            disabled={isOn}
            onClick={() => void doStartMultiPk()}
          >
            {isOn ? "PK进行中" : "开始PK"}
          </Control>
        )}
        <Control
          icon={ProjectorScreenIcon}
          log="MultiPKPanel__touPing"
          onClick={doLinkmicProjection}
        >
          投屏
        </Control>
        <Unheard form="short" />
        <Control
          icon={PhoneXIcon}
          log="MultiPKPanel__guaDuan"
          ends
          onClick={() => void leaveRoom()}
        >
          挂断
        </Control>
      </div>
      {ranked &&
        layer &&
        createPortal(<RankFrame host={ranked} onClose={() => setRanked(undefined)} />, layer)}
    </>
  );
});

function ScoreBadge({
  detail,
  isWinner,
  onOpen,
}: {
  detail: PkScoreDetail | undefined;
  isWinner: boolean;
  onOpen: () => void;
}) {
  const { displayScore = "0", bannerIcon = DEFAULT_PK_SCORE_ICON, bannerBgColor } = detail ?? {};
  // it comes from the service's own settings, but goes into a style
  const ground = /^#[\da-f]{6}$/i.test(bannerBgColor ?? "") ? `${bannerBgColor}99` : undefined;
  return (
    <button
      type="button"
      {...clickLog("streaming")("MultiPKPanel__gongXianBang", "gongXianBang", displayScore)}
      className={contest.badge}
      data-winner={isWinner || undefined}
      style={{ background: ground }}
      onClick={onOpen}
    >
      <img src={bannerIcon} alt="" />
      {displayScore}
    </button>
  );
}

interface SeatProps {
  seat: LinkmicPeer | undefined;
  index: number;
  name: string;
  /** A contest is running. */
  isOn: boolean;
  children: React.ReactNode;
}

const SEAT_WORDS: Partial<Record<InviteState, string>> = {
  [InviteState.REFUSE]: "已拒绝",
  [InviteState.TIMEOUT]: "连接超时",
};

const Seat = observer(function Seat({ seat, index, name, isOn, children }: SeatProps) {
  const { linkmic } = useStore();
  const isHost = linkmic.isMultiLinkmicHost;
  const number = index + 2; // the host is the first
  if (!seat?.info) {
    if (isOn)
      return (
        <div className={css.empty}>
          <b>{number}</b>暂无主播
        </div>
      );
    return (
      <InviteButton
        index={index}
        panel="MultiPKPanel"
        text={isHost ? "邀请PK" : "等待其他人进入"}
        sign={isHost ? undefined : <b>{number}</b>}
      />
    );
  }
  const words = SEAT_WORDS[seat.status];
  const kick = isHost && !isOn && !words && (
    <KickButton seat={seat} index={index} panel="MultiPKPanel" />
  );
  const mute = <MuteButton seat={seat} index={index} panel="MultiPKPanel" />;
  if (seat.source)
    return (
      <div className={css.guest} data-muted={seat.muted || undefined}>
        <span className="cut">
          <img src={avatarAddress(seat.info.userId)} alt="" />
          {name}
        </span>
        {children}
        {kick}
        {mute}
      </div>
    );
  return (
    <div className={css.calling}>
      {isOn && <b>{number}</b>}
      <img src={avatarAddress(seat.info.userId)} alt="" />
      <span className="cut">{name}</span>
      {isOn ? (
        <>
          <small>断开连接</small>
          {children}
          {mute}
        </>
      ) : (
        <small>
          {!words && <Loader size={16} color="var(--dim)" />}
          {words ?? "呼叫中"}
        </small>
      )}
      {kick}
    </div>
  );
});
