import { randomUUID } from "node:crypto";

import type { LinkageGame, PkGame } from "#common/contests.ts";
import { PkStatus, type RoomEvent } from "#common/linkmic.ts";

/** In seconds. */
export interface ContestTimes {
  preparing: number;
  running: number;
}

const OVER = -1;
const [CREATED, PREPARING, RUNNING] = [1, 2, 3];
/** Seconds for which a contest of several shows its result. */
const RESULT = 10;

interface Contest {
  readonly id: string;
  readonly isForSeveral: boolean;
  readonly hosts: string[];
  readonly scores: Map<string, number>;
  /** What each viewer has given to a host: host, viewer, score. */
  readonly givers: Map<string, Map<string, number>>;
  readonly times: ContestTimes;
  /** When its preparation began; nothing until the other host has accepted. */
  begin?: number;
  end?: number;
  /** Of a contest of several. */
  readonly room?: string;
  /** Its last second has been told. */
  isTold?: boolean;
}

/** Contests between hosts: each goes on by this clock, whatever the programs do. */
export class Contests {
  /** For those that begin from now on. */
  times: ContestTimes = { preparing: 10, running: 180 };
  readonly #contests = new Map<string, Contest>();
  #next = Date.now();

  create(host: string): Contest {
    const id = String(++this.#next);
    const { times } = this;
    const contest = {
      id,
      isForSeveral: false,
      hosts: [host],
      scores: new Map(),
      givers: new Map(),
      times,
    };
    this.#contests.set(id, contest);
    return contest;
  }

  accept(id: string, host: string): Contest | undefined {
    const contest = this.#contests.get(id);
    if (!contest || contest.begin !== undefined) return contest;
    if (!contest.hosts.includes(host)) contest.hosts.push(host);
    this.#begin(contest);
    return contest;
  }

  /** One that runs in the room already is that one. */
  startForSeveral(room: string, hosts: string[]): Contest {
    const running = this.inRoom(room);
    if (running && stageOf(running) !== OVER) return running;
    const { times } = this;
    const contest: Contest = {
      id: randomUUID(),
      isForSeveral: true,
      hosts,
      scores: new Map(),
      givers: new Map(),
      times,
      room,
    };
    this.#contests.set(contest.id, contest);
    this.#begin(contest);
    return contest;
  }

  #begin(contest: Contest): void {
    const now = Date.now();
    contest.begin = now;
    contest.end = now + 1000 * (contest.times.preparing + contest.times.running);
  }

  end(id: string): void {
    const contest = this.#contests.get(id);
    if (contest) contest.end = Math.min(contest.end ?? Infinity, Date.now());
  }

  byId(id: string): Contest | undefined {
    return this.#contests.get(id);
  }

  /** Who has given most to that host, the first one first. */
  ranking(id: string, host: string): [viewer: string, score: number][] {
    const givers = this.#contests.get(id)?.givers.get(host) ?? [];
    return [...givers].toSorted(([, one], [, other]) => other - one);
  }

  /** The newest one of a room. */
  inRoom(room: string): Contest | undefined {
    return [...this.#contests.values()].findLast((contest) => contest.room === room);
  }

  /** What viewers give counts for the contest that the host is in. */
  raise(host: string, by: number, viewer: string): Contest | undefined {
    const contest = [...this.#contests.values()].findLast(
      (one) => one.hosts.includes(host) && stageOf(one) === RUNNING,
    );
    if (!contest) return undefined;
    contest.scores.set(host, (contest.scores.get(host) ?? 0) + by);
    const givers = contest.givers.get(host) ?? new Map<string, number>();
    givers.set(viewer, (givers.get(viewer) ?? 0) + by);
    contest.givers.set(host, givers);
    return contest;
  }

  /** For the room's clock; the end is told once. */
  statusOf(id: string): Pick<RoomEvent, "pkStatus" | "pkRemainingTime"> | undefined {
    const contest = this.#contests.get(id);
    if (contest?.begin === undefined || contest.end === undefined || contest.isTold)
      return undefined;
    const stage = stageOf(contest);
    if (stage === OVER) {
      contest.isTold = true;
      return { pkStatus: PkStatus.PkStatus_Ending, pkRemainingTime: 0 };
    }
    const isPreparing = stage === PREPARING;
    const until = isPreparing ? startOf(contest) : contest.end;
    return {
      pkStatus: isPreparing ? PkStatus.PkStatus_Preparing : PkStatus.PkStatus_Linking,
      pkRemainingTime: Math.ceil((until - Date.now()) / 1000),
    };
  }
}

function startOf({ begin = 0, times }: Contest): number {
  return begin + 1000 * times.preparing;
}

function stageOf(contest: Contest): number {
  const now = Date.now();
  if (contest.end !== undefined && now >= contest.end) return OVER;
  if (contest.begin === undefined) return CREATED;
  return now < startOf(contest) ? PREPARING : RUNNING;
}

/** A contest of two as the gateway tells it. */
export function pkGameOf(contest: Contest): PkGame {
  const { id, hosts, scores, times, begin, end } = contest;
  return {
    pkId: id,
    name: "",
    gameType: 4,
    gameStatus: stageOf(contest),
    gameConfig: { prepareTime: times.preparing, timeOut: times.running },
    gameResult: {
      score: Object.fromEntries(hosts.map((host) => [host, String(scores.get(host) ?? 0)])),
    },
    ...(begin !== undefined && {
      pkPrepareStartTime: begin,
      pkStartTime: startOf(contest),
      pkEndTime: end ?? 0,
    }),
  };
}

/** Cool and dark: white figures stand on them, beside a red line that leads. */
const GROUNDS = ["#2f6a72", "#4a5a78", "#3d6a58", "#5c5854", "#4d4f73", "#37565e", "#56685a"];

export function linkageGameOf(contest: Contest, nickOf: (host: string) => string): LinkageGame {
  const { id, hosts, scores, end } = contest;
  return {
    currentServerTime: Date.now(),
    pkInfo: {
      gameId: id,
      gameType: 5,
      gameStatus: stageOf(contest),
      pkStartTime: startOf(contest),
      pkEndTime: end ?? 0,
      pkResultShowDuration: RESULT,
      gameResult: {
        anchorScoreDetailMap: Object.fromEntries(
          hosts.map((host, index) => {
            const score = scores.get(host) ?? 0;
            const bannerBgColor = GROUNDS[index % GROUNDS.length]!;
            return [
              host,
              { score: String(score), displayScore: score.toLocaleString("en"), bannerBgColor },
            ];
          }),
        ),
      },
    },
    linkageInfo: { userList: hosts.map((userId) => ({ userId, nick: nickOf(userId) })) },
  };
}
