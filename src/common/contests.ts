import type { PkScoreType } from "#common/linkmic.ts";

/** Contests between hosts, as the service writes them down. */

/** A contest of two; numbers may be texts. */
export interface PkGame {
  readonly pkId: string | number;
  readonly name?: string;
  readonly gameType?: PkScoreType;
  /** Below 0: over. */
  readonly gameStatus?: number | string;
  /** In seconds. */
  readonly gameConfig?: { prepareTime?: number | string; timeOut?: number | string };
  readonly gameResult?: { score?: Readonly<Record<string, string | number>> };
  readonly pkPrepareStartTime?: number | string;
  readonly pkStartTime?: number | string;
  readonly pkEndTime?: number | string;
}

export interface PkScoreDetail {
  readonly score?: string | number;
  readonly displayScore?: string;
  readonly bannerIcon?: string;
  /** "#rrggbb" */
  readonly bannerBgColor?: string;
}

/** A contest of several hosts, at the service's time. */
export interface LinkageGame {
  /** Milliseconds since 1970, as all times here. */
  readonly currentServerTime?: number | string;
  readonly pkInfo?: {
    gameId?: string;
    gameType?: PkScoreType;
    /** A `PkStage`. */
    gameStatus?: number;
    pkStartTime?: number | string;
    pkEndTime?: number | string;
    /** Seconds. */
    pkResultShowDuration?: number;
    gameResult?: { anchorScoreDetailMap?: Readonly<Record<string, PkScoreDetail>> };
  };
  readonly linkageInfo?: {
    userList?: readonly { userId: string; nick?: string; host?: boolean | string }[];
    linkageRoomId?: string;
    reconnectable?: boolean | string;
    channelId?: string;
    clientConfig?: string;
  };
}
