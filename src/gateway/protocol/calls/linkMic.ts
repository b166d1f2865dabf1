import type { LinkageGame, PkGame } from "#common/contests.ts";
import type { PkScoreType } from "#common/linkmic.ts";
import { call } from "#gateway/protocol/call.ts";

interface OfLive {
  liveId: string;
}

/** Another host, as the lists show him. */
export interface LinkableHost {
  userId: string;
  userNick: string;
  liveId?: string;
  roomNum?: string;
  /** The room's number where a list has no `roomNum`. */
  roomId?: string;
  fansCount?: string | number;
  /** JSON text of the streams of a host with several devices. */
  moreHotStreamUrl?: string;
}

/** A viewer who asks to be called. */
export interface WaitingFan {
  userId: string;
  userNick: string;
  levelIcon?: string;
  reason?: string;
  /** Milliseconds since 1970. */
  waitingTimeStamp?: string;
}

interface PkAnswer {
  model?: { bbLinkPkGameDTO?: PkGame };
}

export interface MultiAnchors {
  channelId?: string;
  anchors?: readonly { anchorId: string; data?: { tracksMask?: number | string } }[];
  self?: { host?: boolean | string; data?: { entryInfo?: { config?: string } } };
}

const GIFTS: PkScoreType = 4;

/** Calls with other hosts and viewers, and the contests between hosts. */
export const linkMicCalls = {
  /** Whether that host may be called now, and for a contest of that kind. */
  checkLinkage: call<
    { linkUId: string; liveId?: string; pkType?: PkScoreType },
    { result?: boolean | string }
  >("vgate.orvessa.lumaweb.live.linkage.check", "1.1", { needs: ["linkUId"] }),

  // a contest of two
  createPk: call<
    { pkSource?: string; pkType: PkScoreType; gameName: string; liveId: string },
    PkAnswer
  >("vgate.mediaplatform.linklive.createPK", "3.0", { needs: ["liveId"] }),
  /** 2: the host accepts; -2: he refuses. */
  updatePkInfo: call<{ pkId: unknown; status: 2 | -2; liveId: string }, PkAnswer>(
    "vgate.mediaplatform.linklive.updatePKInfo",
    "2.0",
    { needs: ["pkId"] },
  ),
  endPkGame: call<{ pkId: unknown }>("vgate.mediaplatform.linklive.endgame", "2.0", {
    needs: ["pkId"],
  }),
  queryPkGame: call<{ pkId: unknown }, PkAnswer>(
    "vgate.mediaplatform.linklive.queryBbLinkPkGame",
    "1.0",
    { needs: ["pkId"] },
  ),
  reportPkScore: call<{
    pkId: unknown;
    liveId: string | undefined;
    ourScore: number;
    opponentScore: number;
  }>("vgate.mediaplatform.linklive.score.report", "1.0", { needs: ["pkId"] }),
  createRandomPk: call<OfLive, { result?: readonly LinkableHost[] }>(
    "vgate.mediaplatform.linklive.random.createPK",
    "1.0",
    { fixed: { gameName: "", pkType: GIFTS } },
  ),
  cancelRandomPk: call<OfLive>("vgate.mediaplatform.linklive.random.cancelPK", "1.0", {
    fixed: { pkType: GIFTS },
  }),

  // whom to call
  queryFansWaitingList: call<
    { topic: string; pageNum: number; pageSize: number },
    {
      total?: number;
      currentPage?: number;
      pageSize?: number;
      resultList?: readonly WaitingFan[];
    }
  >("vgate.orvessa.odrin.live.linkage.waitinglist.queryv2", "1.0", { needs: ["topic"] }),
  /** `userNick`: a nick or a room's number. */
  getSpecificUser: call<{ userNick: string }, { result?: readonly LinkableHost[] }>(
    "vgate.orvessa.lumaweb.live.linkage.multi.specificuser.get",
    "1.0",
    { needs: ["userNick"] },
  ),
  getLinkSquare: call<OfLive, { result?: readonly LinkableHost[] }>(
    "vgate.orvessa.lumaweb.live.link.square.get",
    "1.0",
    { fixed: { pkType: GIFTS } },
  ),
  getAnchorSquare: call<
    OfLive,
    { followList?: readonly LinkableHost[]; recommendList?: readonly LinkableHost[] }
  >("vgate.orvessa.lumaweb.live.linkage.anchor.square.get", "1.0", {
    fixed: { linkageType: "multiPk" },
  }),

  // rooms for several
  reportSupportMultiLink: call<{ liveId: string; value: boolean }>(
    "vgate.orvessa.lumaweb.anchor.live.updateFeature",
    "1.0",
    { fixed: { name: "supportMultiLink" } },
  ),
  reportMultiAnchorData: call<{ channelId: string; data: string }>(
    "vgate.orvessa.lumaweb.live.linkage.multi.anchor.report",
    "1.0",
    { needs: ["channelId"] },
  ),
  checkMultiInvite: call<
    { linkUId: string; liveId?: string; channelId?: string },
    { result?: boolean | string }
  >("vgate.orvessa.lumaweb.live.linkage.multi.invite.check", "1.0", { needs: ["linkUId"] }),
  queryMultiLayoutConfig: call<
    object,
    { configs?: readonly { name: string; icon?: string; config: string }[] }
  >("vgate.orvessa.lumaweb.live.linkage.multi.layout.config.query", "1.0", {
    fixed: { os: "pc", sdkVersion: 2 },
  }),
  queryMultiAnchors: call<{ channelId: string }, MultiAnchors>(
    "vgate.orvessa.lumaweb.live.linkage.multi.anchor.query",
    "1.0",
    { needs: ["channelId"] },
  ),

  // contests of several
  createLinkageRoom: call<
    { liveId: string; roomType: string; createInfo: string },
    { id?: string | number }
  >("vgate.ovlive.content.linkage.room.create", "1.0", { needs: ["liveId"] }),
  createLinkageGame: call<
    { liveId: string; linkageRoomId: string; gameType: PkScoreType; createInfo: string },
    LinkageGame
  >("vgate.ovlive.content.linkage.game.create", "1.0", { needs: ["linkageRoomId"] }),
  queryLinkageGame: call<
    {
      anchorIds?: readonly string[];
      gameType?: PkScoreType;
      userType?: number;
      linkageRoomId?: string;
      isRejoin: boolean;
    },
    LinkageGame
  >("vgate.ovlive.content.linkage.game.query", "1.0"),
};
