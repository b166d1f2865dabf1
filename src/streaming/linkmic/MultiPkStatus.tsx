import { Button } from "@mantine/core";
import { SwordIcon, TimerIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useEffectEvent, useState } from "react";

import { PkStatus } from "#common/linkmic.ts";
import { PK_RESULT_ART, PkStage } from "#renderer/base/tables/linkMic.ts";
import { localTimeOf, useCountdown } from "#streaming/linkmic/countdown.ts";
import { followMultiPk, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { pkResult } from "#streaming/linkmic/pkResult.ts";
import { minutes } from "#streaming/linkmic/PkStatusBar.tsx";
import { playStartVideo } from "#streaming/linkmic/startVideo.ts";
import { logLinkmic, TRACE_PAGE } from "#streaming/linkmic/usageEvents.ts";
import { ownId } from "#streaming/state/linkmicStore.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/linkmic/Contest.module.css";

/** The end is asked for more often, so that everybody sees it soon. */
const CLOSE_LOOK = 1000;
/** The last seconds of a stage have a bar of their own. */
const LAST = 6000;

const { PkStatus_Preparing, PkStatus_Linking, PkStatus_Ending, PkStatus_BeforePreparing } =
  PkStatus;

/** Where a contest of several stands. Each record of the service sets the clocks right. */
export const MultiPkStatus = observer(function MultiPkStatus() {
  const { linkmic } = useStore();
  const { linkmicGameInfo: game, linkmicPkStatus: progress, isMultiLinkmicHost } = linkmic;
  const status = progress?.pkStatus;
  const [preparing, setPreparing] = useState<number>();
  const [running, setRunning] = useState<number>();
  const [result, setResult] = useState<number>();
  const [isResultShown, showResult] = useState(false);

  const timeOf = (target: number | string | undefined) =>
    localTimeOf(target, game?.currentServerTime);
  const start = () => {
    if (!game || linkmic.linkmicPkStatus?.pkStatus === PkStatus_Linking) return;
    const details = { isHost: isMultiLinkmicHost, pkId: game.pkInfo?.gameId };
    logLinkmic("mlMultiLinkPKStarted", details, { page: TRACE_PAGE });
    setPreparing(undefined);
    showResult(false);
    playStartVideo();
    setPkStatus(MULTI_PK, PkStatus_Linking);
    setRunning(timeOf(game.pkInfo?.pkEndTime));
  };
  const end = () => {
    if (!game || !linkmic.isContestOn) return;
    const { gameId, pkEndTime = 0, pkResultShowDuration = 0 } = game.pkInfo ?? {};
    setResult(timeOf(Number(pkEndTime) + 1000 * pkResultShowDuration));
    // a page that has come back finds it so, and only the clock is missing
    if (linkmic.linkmicPkStatus?.pkStatus === PkStatus_Ending) return;
    logLinkmic("mlMultiLinkPKEnd_CLK", { pkId: gameId }, { page: TRACE_PAGE });
    if (isMultiLinkmicHost) linkmic.stopPkStatusPolling();
    setPreparing(undefined);
    setRunning(undefined);
    setPkStatus(MULTI_PK, PkStatus_Ending);
    showResult(true);
  };
  const take = useEffectEvent(() => {
    const { gameStatus, gameType = MULTI_PK, pkStartTime, pkEndTime } = game?.pkInfo ?? {};
    if (gameStatus === PkStage.CREATED || gameStatus === PkStage.PREPARE) {
      setPkStatus(gameType, PkStatus_Preparing);
      setPreparing(timeOf(pkStartTime));
    } else if (gameStatus === PkStage.IN_PROGRESS) {
      start();
      setRunning(timeOf(pkEndTime));
    } else if (gameStatus === PkStage.END) end();
  });
  useEffect(() => take(), [game]);

  const untilStart = useCountdown(preparing, start);
  const untilEnd = useCountdown(running, () => followMultiPk(CLOSE_LOOK));
  useCountdown(result, () => {
    if (linkmic.linkmicPkStatus?.pkStatus !== PkStatus_Ending) return;
    setPkStatus(MULTI_PK, PkStatus_BeforePreparing);
    setResult(undefined);
    showResult(false);
  });

  const isIdle =
    !game?.pkInfo ||
    status === undefined ||
    status === PkStatus_BeforePreparing ||
    status === PkStatus.PkStatus_NULL;
  if (isIdle)
    return (
      <div className={css.stage} data-over-preview>
        连线中
      </div>
    );
  const own = PK_RESULT_ART[pkResult(game.pkInfo?.gameResult?.anchorScoreDetailMap ?? {}, ownId())];
  const isPreparing = status === PkStatus_Preparing;
  const left = isPreparing ? untilStart : untilEnd;
  const isLast = status !== PkStatus_Ending && left > 0 && left <= (isPreparing ? 5000 : LAST);
  return (
    <>
      <div className={css.stage} data-over-preview>
        {isPreparing ? <TimerIcon size={18} /> : <SwordIcon size={18} weight="fill" />}
        {isPreparing && !isLast && "准备中"}
        <b>{status === PkStatus_Ending ? "结束" : minutes(left)}</b>
        {isLast && (
          <span
            className={css.last}
            style={{ "--gone": `${Math.min(100, (LAST - left) * 0.02)}%` }}
          >
            {isPreparing ? "准备中" : "PK即将结束"}
          </span>
        )}
      </div>
      {isResultShown && (
        <div className={css.result} role="dialog" aria-label={own.text} data-over-preview>
          <img src={own.symbol} alt="" />
          <h2>{own.text}</h2>
          <Button variant="filled" onClick={() => showResult(false)}>
            我知道了
          </Button>
        </div>
      )}
    </>
  );
});
