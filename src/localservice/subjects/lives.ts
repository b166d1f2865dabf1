import { settings } from "#common/config/settings.ts";
import { avatarOf } from "#localservice/accounts.ts";
import type { IngestMood } from "#localservice/ingest.ts";
import { type Live, type LivePlan, ownerOf } from "#localservice/lives.ts";
import { type Service, subject } from "#localservice/subject.ts";

/** The host's lives and their streams. */
const livesSubject = subject({
  title: "Lives",
  permissions: ["enableLiveEdit_V2"],
  open(service) {
    const { ingest, lives } = service;
    const entry = (live: Live) => ({
      id: live.id,
      title: live.title,
      streamStatus: lives.streamStatus(live),
      roomStatus: live.roomStatus,
      appointmentTime: live.appointmentTime,
    });

    return {
      answers: {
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
        queryStreamMergeWhitelist: { unit: false },
        queryPunishInfo: ({ type }) => ({ type, status: 0, desc: "" }),
      },

      switches: {
        createLive: ({ name, plan = {} }: { name: string; plan?: LivePlan }) =>
          shownLive(service, lives.create(service.account(name), plan)),
        startLive: ({ liveId }: { liveId: string }) => {
          const started = service.live(liveId);
          lives.start(started, service.accounts.byId(started.accountId)!);
          return shownLive(service, started);
        },
        endLive: ({ liveId }: { liveId: string }) => service.endLive(service.live(liveId)),
        setIngest: ({ mood }: { mood: IngestMood }) => {
          ingest.mood = mood;
        },
      },
      buttons: [
        {
          text: "New live",
          switch: "createLive",
          fields: { name: { label: "Account", required: true } },
        },
        {
          text: "Set",
          switch: "setIngest",
          fields: {
            mood: {
              label: "The ingest",
              options: {
                open: "The ingest takes streams",
                silent: "It takes connections and says nothing",
                closed: "It refuses connections",
              },
            },
          },
        },
      ],
    };
  },
});
export default livesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    lives: typeof livesSubject;
  }
}

/** As the control page and tests see it. */
export function shownLive({ lives, ingest, audience }: Service, live: Live) {
  return {
    ...live,
    status: lives.status(live),
    pushAddress: ingest.addressOf(live),
    watch: `${settings.livePlatformAddress}/watch/${live.id}`,
    viewers: audience.watching(live.id),
  };
}
