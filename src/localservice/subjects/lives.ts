import { randomUUID } from "node:crypto";

import { settings } from "#common/settings.ts";
import { type Account, avatarOf } from "#localservice/accounts.ts";
import type { IngestMood } from "#localservice/ingest.ts";
import { type Live, type LivePlan, ownerOf } from "#localservice/lives.ts";
import { type Service, subject } from "#localservice/subject.ts";

/** `subUnitType` of the two places in a live that two devices push. */
const MAIN = 1;
const RESERVE = 2;

/** What the program does when the lines of a live that two devices push do not fit together. */
const degradeTypes = {
  "1": "The device pushes one plain stream instead",
  "0": "The device tells of it and goes on",
  "-1": "Nothing",
};

/** The host's lives and their streams. */
const livesSubject = subject({
  title: "Lives",
  permissions: ["enableLiveEdit_V2", "delayStream"],
  open(service) {
    const { ingest, lives, permissions } = service;
    const entry = (live: Live) => ({
      id: live.id,
      title: live.title,
      streamStatus: lives.streamStatus(live),
      roomStatus: live.roomStatus,
      appointmentTime: live.appointmentTime,
    });

    /** What a device can take in a live that two push, in the words of the program. */
    const placesOf = (live: Live, account: Account) => ({
      liveId: live.id,
      loginUserId: account.id,
      unitHotStreamInfoList: [
        {
          unit: "local",
          fixedStreamStatus: lives.isArriving(live, "main"),
          subUnitHotStreamInfoList: (["main", "reserve"] as const).map((line, index) => ({
            subStreamStatus: lives.isArriving(live, line),
            subUnitType: index === 0 ? MAIN : RESERVE,
            subUnitLiveIdStr: live.id,
            subUnitQvrtIdStr: `${live.id}_${account.id}`,
            curInputStreamUrl: ingest.addressOf(live, line),
          })),
        },
      ],
    });

    /** Lives whose lines do not fit together, and what follows from it. */
    const torn = new Map<string, keyof typeof degradeTypes>();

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
            pcgEnabled: true,
            contributionEverEnabled: false,
          };
        },
        queryLiveCheckInfo: ({ liveId }, account) => {
          const live = lives.own(liveId, account);
          const punishment = lives.punishmentOf(live);
          // the second device finds the main line taken
          const line = live.guaranteed && lives.isArriving(live, "main") ? "reserve" : "main";
          return {
            liveStatus: lives.status(live),
            ...(punishment && { blackPunishInfo: punishment }),
            moreHotStreamUrl: live.guaranteed ? JSON.stringify(placesOf(live, account)) : "",
            isMixedLive: false,
            pushStreamType: "normal",
            plinqFunction: permissions.has("delayStream") ? ["delayStream"] : [],
            pushAddress: ingest.addressOf(live, line),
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
          service.endLive(lives.own(liveId, account));
          return { result: true };
        },
        pushMultiRoomStream: ({ liveId }, account) => {
          lives.own(liveId, account);
          return { success: true };
        },
        queryHotSubstreamInUse: ({ liveId, subUnitType }, account) => {
          const live = lives.own(liveId, account);
          const isReserveSeen = lives.seenLine(live) === "reserve";
          return { result: isReserveSeen === (Number(subUnitType) === RESERVE) };
        },
        queryHotStreamStatus: ({ liveId }, account) => {
          const live = lives.own(liveId, account);
          return {
            enableLoop: live.guaranteed === true,
            moreHotStreamInfo: JSON.stringify(placesOf(live, account)),
            loopMilliseconds: 2000,
            degradeType: torn.get(live.id) ?? "-1",
            streamStatusDegrade: { currentError: torn.has(live.id), consecutiveErrorNum: 3 },
            interruptionDegrade: { timeWindowMinutes: 5, cumulativeErrorNum: 3 },
          };
        },
        reportHotStreamDegradeStart: () => ({ result: randomUUID() }),
        queryStreamMergeWhitelist: { unit: false },
        queryPunishInfo: ({ type }) => ({ type, status: 0, desc: "" }),
      },

      switches: {
        createLive: ({ name, plan, ...more }: { name: string; plan?: LivePlan } & LivePlan) =>
          shownLive(service, lives.create(service.account(name), { ...plan, ...more })),
        startLive: ({ liveId }: { liveId: string }) => {
          const started = service.live(liveId);
          lives.start(started, service.accounts.byId(started.accountId)!);
          return shownLive(service, started);
        },
        endLive: ({ liveId }: { liveId: string }) => service.endLive(service.live(liveId)),
        tearHotStream: (wish: { liveId: string; type: keyof typeof degradeTypes }) => {
          torn.set(service.live(wish.liveId).id, wish.type);
        },
        changeAddress: ({ liveId }: { liveId: string }) => {
          const live = service.live(liveId);
          ingest.cut(live);
          lives.renewKey(live);
        },
        setIngest: ({ mood }: { mood: IngestMood }) => {
          ingest.mood = mood;
        },
      },
      buttons: [
        {
          text: "New live",
          switch: "createLive",
          fields: {
            name: { label: "Account", value: "ahe", required: true },
            guaranteed: { label: "pushed by two devices", type: "checkbox" },
          },
        },
        {
          text: "Tear apart",
          switch: "tearHotStream",
          fields: {
            liveId: { label: "The lines of", type: "live" },
            type: { label: "then", options: degradeTypes },
          },
        },
        {
          text: "Move",
          switch: "changeAddress",
          fields: {
            liveId: {
              label: "The ingest cuts the stream, and takes it at a new address only",
              type: "live",
            },
          },
        },
        {
          text: "Set",
          switch: "setIngest",
          fields: {
            mood: {
              label: "The ingest",
              options: {
                open: "The ingest takes streams",
                slow: "It takes them over a weak line",
                silent: "It takes connections and says nothing",
                full: "It keeps the streams that it has, and refuses new ones",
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
