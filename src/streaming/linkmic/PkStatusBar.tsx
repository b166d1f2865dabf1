import { Button } from "@mantine/core";
import { TimerIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { PkStatus } from "#common/linkmic.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { PK_RESULT_ART, PkResult } from "#renderer/base/tables/linkMic.ts";
import { ownId } from "#streaming/state/linkmicStore.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/linkmic/Contest.module.css";

/** Of the bar, in per cent: nobody's part ever vanishes. */
export function ownShare(own: number, peer: number, isPreparing: boolean): number {
  if (isPreparing || own === peer) return 50;
  return Math.min(80, Math.max(20, (100 * own) / (own + peer)));
}

export const minutes = (milliseconds: number) =>
  formatRunningTime(Math.max(0, milliseconds)).slice(-5);

/** The score of a contest of two, and at its end who has won. */
export const PkStatusBar = observer(function PkStatusBar() {
  const { linkmic } = useStore();
  const { linkmicPkGameInfo: game, linkmicPkStatus: progress, linkmicPeerUserId } = linkmic;
  if (!game?.gameResult || !progress) return null;
  const scoreOf = (userId: string) => Number(game.gameResult?.score?.[userId] ?? 0);
  const isPreparing = progress.pkStatus === PkStatus.PkStatus_Preparing;
  const [own, peer] = isPreparing ? [0, 0] : [scoreOf(ownId()), scoreOf(linkmicPeerUserId)];
  const time = minutes(1000 * progress.pkRemainingTime);
  return (
    <>
      <div
        className={css.score}
        style={{ "--share": `${ownShare(own, peer, isPreparing)}%` }}
        data-over-preview
      >
        <b>{own.toLocaleString("en")}</b>
        <span>
          <TimerIcon size={18} />
          {isPreparing && "准备中"}{" "}
          {progress.pkStatus === PkStatus.PkStatus_Ending ? "已结束" : time}
        </span>
        <b>{peer.toLocaleString("en")}</b>
        <div className={css.share} />
      </div>
      {linkmic.showPkResult && (
        <ResultCard own={own} peer={peer} onClose={() => (linkmic.showPkResult = false)} />
      )}
    </>
  );
});

function ResultCard({ own, peer, onClose }: { own: number; peer: number; onClose: () => void }) {
  const result = own > peer ? PkResult.WIN : own < peer ? PkResult.LOSE : PkResult.EVEN;
  const texts = {
    [PkResult.WIN]: "恭喜！本轮我方获胜",
    [PkResult.LOSE]: "很遗憾！本轮我方惜败",
    [PkResult.EVEN]: "再接再厉，本轮平局",
  };
  return (
    <div className={css.result} role="dialog" aria-label={texts[result]} data-over-preview>
      <img src={PK_RESULT_ART[result].symbol} alt="" />
      <h2>{texts[result]}</h2>
      <p>
        本轮PK得分 <b>{own.toLocaleString("en")}</b>
      </p>
      <Button variant="filled" onClick={onClose}>
        我知道了
      </Button>
    </div>
  );
}
