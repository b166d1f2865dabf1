import type { Answers } from "#localservice/answer.ts";
import { avatarOf } from "#localservice/answers/account.ts";
import type { Audience } from "#localservice/audience.ts";
import type { Ingest } from "#localservice/ingest.ts";
import { type Live, type Lives, ownerOf } from "#localservice/lives.ts";

interface Parts {
  lives: Lives;
  audience: Audience;
  ingest: Ingest;
}

/** The host's lives, their streams and their audience. */
export function liveAnswers({ lives, audience, ingest }: Parts) {
  const entry = (live: Live) => ({
    id: live.id,
    title: live.title,
    streamStatus: lives.streamStatus(live),
    roomStatus: live.roomStatus,
    appointmentTime: live.appointmentTime,
  });

  return {
    listRooms: (_, account) => ({ rooms: [{ roomNum: ownerOf(account) }] }),
    queryLiveList: ({ pageNum, pageSize, roomStatus }, account) => {
      const wanted = lives.of(account).filter((live) => live.roomStatus === roomStatus);
      return { data: wanted.slice((pageNum - 1) * pageSize, pageNum * pageSize).map(entry) };
    },
    fetchLiveDetail: ({ liveId }, account) => {
      const { streamKey: _, ...live } = lives.own(liveId, account);
      return {
        liveInfoDOString: JSON.stringify({
          ...live,
          userNick: account.nick,
          coverImg: avatarOf(live.accountId), // nobody draws covers here
        }),
        pcgEnabled: false,
        contributionEverEnabled: false,
      };
    },
    queryLiveCheckInfo: ({ liveId }, account) => {
      const live = lives.own(liveId, account);
      return {
        liveStatus: lives.status(live),
        moreHotStreamUrl: "",
        isMixedLive: false,
        pushStreamType: "normal",
        pushAddress: ingest.addressOf(live),
      };
    },
    querySimpleLive: ({ liveIds }, account) => ({
      result: [liveIds]
        .flat()
        .flatMap((ids) => String(ids).split(","))
        .map((liveId) => ({
          liveId,
          streamStatus: lives.streamStatus(lives.own(liveId, account)),
        })),
    }),
    startLive: ({ liveId }, account) => {
      lives.start(lives.own(liveId, account), account);
      return { result: true };
    },
    endLive: ({ liveId }, account) => {
      lives.end(lives.own(liveId, account));
      return { result: true };
    },
    pushMultiRoomStream: ({ liveId }, account) => {
      lives.own(liveId, account);
      return { success: true };
    },
    queryHotSubstreamInUse: { result: true },
    queryPunishInfo: ({ type }) => ({ type, status: 0, desc: "" }),

    fetchLatestComments: ({ topic }) => ({ comments: audience.comments(topic).slice(-200) }),
    fetchUserList: { baseOnlineUserDataList: [] },
    fetchStatsBoard: ({ liveId }, account) => {
      const live = lives.own(liveId, account);
      return {
        statistics: [
          { name: "在线人数", number: audience.watching(live.id) },
          { name: "评论数", number: audience.comments(live.topic).length },
        ],
        pollInterval: 10_000,
      };
    },
    pullInteractFaces: { list: [] },
    fetchGlobalAtmosphere: { nextTime: 3600, globalAtmosphereConfig: [], darenTags: [] },
    pollAiCard: {},
    queryCurrentSpeaking: { stopPoll: true },
  } satisfies Answers;
}
