import type { PkGame } from "#common/contests.ts";
import { LinkMicType, PkStatus } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { localStore } from "#renderer/base/stores.ts";
import { loginId } from "#streaming/sdk/usageReports.ts";
import { reportContest } from "#streaming/state/contestReports.ts";
import type { LinkmicStore } from "#streaming/state/linkmicStore.ts";

/** How the contests of a call stand: the service is asked again and again. */

const POLL = { ending: 1000, running: 3000 };
const RESULT_SHOWN = 10_000;
const RESULT_KEPT = 60_000;

export interface PkPoll {
  readonly data: [query: Parameters<typeof linkmicApi.queryLinkageGame>[0]];
  readonly option?: { readonly wait?: number };
}

/** An answer that comes after its end is dropped. */
function poll(store: LinkmicStore, every: number, ask: () => Promise<() => void>): void {
  store.stopPkStatusPolling();
  const timer = setInterval(() => {
    ask().then(
      (take) => {
        if (timer === store.linkmicPkStatusPollingTimer) take();
      },
      (error: unknown) => console.log("Polling error:", error),
    );
  }, every);
  store.linkmicPkStatusPollingTimer = timer;
}

/** Of several. */
export function pollGame(store: LinkmicStore, { data: [query], option }: PkPoll): void {
  poll(store, option?.wait ?? POLL.running, async () => {
    const seated = store.notes.seats.flatMap((seat) => seat?.info?.userId ?? []);
    const anchorIds = [loginId(), ...seated].map(textOf);
    const game = await linkmicApi.queryLinkageGame({ anchorIds, ...query });
    return () => store.note({ game });
  });
}

const ON: readonly unknown[] = [
  PkStatus.PkStatus_Preparing,
  PkStatus.PkStatus_Linking,
  PkStatus.PkStatus_Ending,
];

/** Of two, until its score is reported: the page that saw its end may have died. */
export function pollContest(store: LinkmicStore): void {
  const { type, contest, progress, isScored } = store.notes;
  const isOn = type === LinkMicType.BB_PK && ON.includes(progress?.pkStatus) && !isScored;
  if (!isOn || store.linkmicPkStatusPollingTimer) return;
  console.log("[linkmic]startPkStatusPolling");
  const isEnding = textOf(contest?.gameStatus) === "-1";
  poll(store, isEnding ? POLL.ending : POLL.running, async () => {
    const { contest: held } = store.notes;
    if (!held) return () => {};
    const { model } = await linkmicApi.queryPkGame({ pkId: held.pkId });
    const game = model?.bbLinkPkGameDTO;
    return () => {
      // the record before this one is judged: a result is seen once it has been read twice
      judgeContest(store);
      if (game) store.note({ contest: withRisingScores(game, held) });
    };
  });
}

export function judgeContest(store: LinkmicStore): void {
  const { contest, progress, isScored } = store.notes;
  const { pkId, gameStatus, gameResult } = contest ?? {};
  const isOver = gameStatus !== undefined && Number(gameStatus) < 0;
  if (progress?.pkStatus !== PkStatus.PkStatus_Ending || !isOver || !gameResult || isScored) return;
  store.stopPkStatusPolling();
  reportScore(store, gameResult.score);
  store.showPkResult = true;
  setTimeout(() => {
    store.showPkResult = false;
  }, RESULT_SHOWN);
  setTimeout(() => {
    const { gameResult: _, ...game } = store.notes.contest ?? { pkId: undefined };
    if (game.pkId !== undefined && textOf(game.pkId) === textOf(pkId))
      store.note({ contest: game });
  }, RESULT_KEPT);
}

/** `score`: as far as it was read here. */
function reportScore(store: LinkmicStore, score?: Readonly<Record<string, string | number>>): void {
  const { contest, isScored, peer = "" } = store.notes;
  if (!contest || isScored) return;
  store.note({ isScored: true });
  reportContest(store, {
    what: "score",
    pkId: contest.pkId,
    liveId: localStore.get(StoreKey.CURRENT_LIVE_ID),
    opponent: peer,
    ...(score && { score }),
  });
}

/** With the call its contest of two is over, too. */
export function endContest(store: LinkmicStore): void {
  const { contest, progress } = store.notes;
  if (!contest) return;
  if (progress?.pkStatus === PkStatus.PkStatus_Ending) reportScore(store);
  reportContest(store, { what: "end", pkId: contest.pkId });
}

/** A score never goes down, whichever of the service's machines has answered. */
function withRisingScores(game: PkGame, held: PkGame): PkGame {
  const [now, before] = [game.gameResult?.score, held.gameResult?.score];
  if (!now || !before) return game;
  const score = Object.fromEntries(
    Object.entries(now).map(([userId, value]) => [
      userId,
      Math.max(Number(value), Number(before[userId] ?? 0)),
    ]),
  );
  return { ...game, gameResult: { ...game.gameResult, score } };
}
