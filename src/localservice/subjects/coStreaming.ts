import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { Hono } from "hono";
import { html } from "hono/html";

import { LinkMicRoomEvent } from "#common/linkmic.ts";
import { LiveRoomStatus, PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import type { LinkableHost } from "#gateway/protocol/calls/linkMic.ts";
import type { Account } from "#localservice/accounts.ts";
import { Refusal } from "#localservice/answer.ts";
import { Contests, linkageGameOf, pkGameOf } from "#localservice/linkmic/contests.ts";
import { GuestHosts, type Manner } from "#localservice/linkmic/guestHosts.ts";
import guestPage from "#localservice/pages/guest.html?raw";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

/** Two lights run into each other. */
const START =
  "-f lavfi -i color=c=0xffeecf:s=90x90:r=25:d=2,format=yuva444p,geq=lum='p(X,Y)':cb='cb(X,Y)':cr='cr(X,Y)':a='230*min(1,4-2*T)*exp(-pow(min(hypot(X-22*T,Y-45),hypot(X-90+22*T,Y-45))/(6+6*T),2))',scale=360:360 -c:v libvpx-vp9 -deadline realtime -cpu-used 8 -pix_fmt yuva420p -auto-alt-ref 0 -b:v 1M";
const COUNTING = "一，二，三，四，五，六，七，八，九，十。大家好，欢迎来到直播间。";
/** Who wants a partner by chance says so again every few seconds. */
const STILL_WANTS = 6000;

const roomSizes = [3, 4, 6, 7].map((maxUsersCount) => ({
  name: `${maxUsersCount}人连麦`,
  config: JSON.stringify({ maxUsersCount }),
}));

interface LinkageRoom {
  readonly owner: string;
  readonly clientConfig: string;
}

const coStreamingSubject = subject({
  title: "Calls between hosts",
  permissions: ["enableClientLinkmicStreamMix"],
  documents: {
    contestLayouts: {
      ids: ["348966", "83b383a2f7ff47058269795fca479958"],
      content: {
        defaultConfigId: 1,
        configs: [{ id: 1, configData: JSON.stringify({ maxUsersCount: 4 }) }],
      },
    },
  },
  open(service) {
    const { accounts, audience, lives, rooms } = service;
    const contests = new Contests();
    const guests = new GuestHosts(service, contests);
    rooms.rooms.contestStatus = (id) => contests.statusOf(id);
    rooms.onReply((user, reply) => {
      if (reply.say === "event" && reply.event.event === LinkMicRoomEvent.GET_CHANNEL_ID)
        audience.isCalled(user);
    });

    const linkageRooms = new Map<string, LinkageRoom>();
    const entries = new Map<string, unknown>();
    const wantsPartner = new Map<string, number>();

    const nickOf = (id: string) => accounts.byId(id)?.nick ?? id;
    const liveOf = ({ id }: Account) =>
      lives.all.find((live) => live.accountId === id && live.roomStatus === LiveRoomStatus.LIVING);
    const shown = (account: Account): LinkableHost => ({
      userId: account.id,
      userNick: account.nick,
      liveId: liveOf(account)?.id ?? "",
      roomNum: account.id,
      roomId: account.id,
      fansCount: 100 * account.level + account.nick.length,
    });
    /** On the air with a program that can be called. */
    const onAir = (except: Account) =>
      accounts.all.filter(
        (one) => one.id !== except.id && rooms.users.includes(one.id) && liveOf(one),
      );
    const isThere = (user: string) => rooms.users.includes(user);
    const gameIn = (room: string) => {
      const contest = contests.inRoom(room);
      return contest && linkageGameOf(contest, nickOf);
    };
    const tellGame = (contest: ReturnType<Contests["raise"]>) => {
      if (!contest?.isForSeveral) return;
      const data = linkageGameOf(contest, nickOf);
      for (const host of contest.hosts) {
        const account = accounts.byId(host);
        const live = account && liveOf(account);
        if (live)
          service.tell(live.id, {
            msgHeader: { subType: PushMessageType.LINKAGE_GAME },
            msgData: { gameType: 5, data },
          });
      }
    };

    const site = new Hono();
    site.get("/guest", (c) => c.html(guestPage));
    site.get("/guest-voice.wav", async (c) => {
      const options = { encoding: "buffer", maxBuffer: 1e7 } as const;
      const speak = promisify(execFile);
      const { stdout } = await speak("espeak-ng", ["-v", "cmn", "--stdout", COUNTING], options);
      return c.body(new Uint8Array(stdout), 200, { "Content-Type": "audio/wav" });
    });

    const ranks = new Hono();
    ranks.get("/z/app/mqv/pk-rank/index", (c) => {
      const { gameId = "", anchorId = "" } = c.req.query();
      const ranking = contests.ranking(gameId, anchorId);
      const rows = ranking.map(
        ([viewer, score], index) =>
          html`<li>
            <i>${index + 1}</i>
            <span class="cut">${viewer}</span>
            <em>${score.toLocaleString("en")}</em>
          </li>`,
      );
      // its heading is the program's
      return c.html(
        html`<!doctype html>
          <html lang="zh-CN">
            <meta charset="utf-8" />
            <title>贡献榜</title>
            <link rel="stylesheet" href="/look.css" />
            ${
              rows.length > 0
                ? html`<ol class="rows">
                    ${rows}
                  </ol>`
                : html`<div class="empty" style="height: 100vh">
                    <img src="/art/quiet-gifts.svg" alt="" />
                    <p>还没有观众贡献</p>
                  </div>`
            }
          </html>`,
      );
    });

    return {
      sites: [
        [settings.livePlatformAddress, site],
        [settings.pageAddress, ranks],
        [settings.pagePreAddress, ranks],
        [settings.contentAddress, madeMedia(service.folder, "contests", { "start.webm": START })],
      ],
      answers: {
        checkLinkage: ({ linkUId }) => ({ result: isThere(linkUId) }),
        checkMultiInvite: ({ linkUId }) => ({ result: isThere(linkUId) }),

        createPk: (_, account) => ({
          model: { bbLinkPkGameDTO: pkGameOf(contests.create(account.id)) },
        }),
        updatePkInfo: ({ pkId, status }, account) => {
          const contest =
            status > 0 ? contests.accept(String(pkId), account.id) : contests.byId(String(pkId));
          if (!contest) throw new Refusal("FAIL_BIZ_PK_NOT_EXIST::PK不存在");
          if (status < 0) contests.end(contest.id);
          return { model: { bbLinkPkGameDTO: pkGameOf(contest) } };
        },
        endPkGame: ({ pkId }) => {
          contests.end(String(pkId));
          return {};
        },
        queryPkGame: ({ pkId }) => {
          const contest = contests.byId(String(pkId));
          return { model: contest ? { bbLinkPkGameDTO: pkGameOf(contest) } : {} };
        },
        createRandomPk: (_, account) => {
          const now = Date.now();
          wantsPartner.set(account.id, wantsPartner.get(account.id) ?? now);
          // of two who look for each other the one who came later calls
          const [other] = [...wantsPartner].filter(
            ([id, since]) =>
              id !== account.id && since <= (wantsPartner.get(account.id) ?? now) && isThere(id),
          );
          const partner = accounts.byId(other?.[0] ?? guests.free[0] ?? "");
          if (partner) for (const id of [account.id, partner.id]) wantsPartner.delete(id);
          else setTimeout(() => wantsPartner.delete(account.id), STILL_WANTS).unref();
          return { result: partner ? [shown(partner)] : [] };
        },
        cancelRandomPk: (_, account) => {
          wantsPartner.delete(account.id);
          return {};
        },

        queryFansWaitingList: ({ topic, pageNum, pageSize }) => {
          const all = audience.callers(topic);
          return {
            total: all.length,
            currentPage: pageNum,
            pageSize,
            resultList: all.slice((pageNum - 1) * pageSize, pageNum * pageSize),
          };
        },
        getSpecificUser: ({ userNick }) => ({
          result: accounts.all
            .filter(({ id, nick }) => nick.includes(userNick) || id === userNick)
            .map(shown),
        }),
        getLinkSquare: (_, account) => ({ result: onAir(account).map(shown) }),
        getAnchorSquare: (_, account) => {
          const all = onAir(account);
          return {
            followList: all.filter(({ id }) => guests.has(id)).map(shown),
            recommendList: all.filter(({ id }) => !guests.has(id)).map(shown),
          };
        },

        queryMultiLayoutConfig: { configs: roomSizes },
        reportMultiAnchorData: ({ channelId, data }, account) => {
          const { entryInfo } = JSON.parse(data) as { entryInfo?: unknown };
          entries.set(`${channelId} ${account.id}`, entryInfo);
          return {};
        },
        queryMultiAnchors: ({ channelId }, account) => {
          const room = rooms.rooms.membersOf(channelId, account.id);
          if (!room) return {};
          const entryInfo = entries.get(`${channelId} ${account.id}`) as { config?: string };
          return {
            channelId,
            anchors: room.others.map(({ user, muted }) => ({
              anchorId: user,
              data: { tracksMask: muted ? 1 : 0 },
            })),
            self: { host: room.isOwner, data: { entryInfo } },
          };
        },

        createLinkageRoom: ({ createInfo }, account) => {
          const id = `linkage-${Date.now()}`;
          const { clientConfig = "" } = JSON.parse(createInfo) as { clientConfig?: string };
          linkageRooms.set(id, { owner: account.id, clientConfig });
          return { id };
        },
        createLinkageGame: ({ linkageRoomId, createInfo }, account) => {
          if (linkageRooms.get(linkageRoomId)?.owner !== account.id)
            throw new Refusal("FAIL_BIZ_NO_PERMISSION::只有房主可以开始PK");
          const { anchorIds = [] } = JSON.parse(createInfo) as { anchorIds?: string[] };
          return linkageGameOf(
            contests.startForSeveral(linkageRoomId, anchorIds.map(String)),
            nickOf,
          );
        },
        queryLinkageGame: ({ linkageRoomId = "", isRejoin }, account) => {
          if (!isRejoin) return gameIn(linkageRoomId) ?? { currentServerTime: Date.now() };
          const kept = rooms.rooms.keptSeat(account.id);
          const linkageRoom = kept?.record["linkageRoomId"] as string | undefined;
          if (!kept || !linkageRoom) return {};
          return {
            ...gameIn(linkageRoom),
            linkageInfo: {
              linkageRoomId: linkageRoom,
              reconnectable: true,
              channelId: kept.channel,
              userList: kept.users.map((userId) => ({
                userId,
                nick: nickOf(userId),
                host: userId === kept.owner,
              })),
              clientConfig: linkageRooms.get(linkageRoom)?.clientConfig ?? "{}",
            },
          };
        },
      },

      switches: {
        addGuest: ({ manner }: { manner?: Manner }) => guests.add(manner),
        setGuestManner: ({ guest, manner }: { guest: string; manner: Manner }) =>
          guests.setManner(guest, manner),
        muteGuest: ({ guest, muted }: { guest: string; muted: boolean }) =>
          guests.mute(guest, muted),
        hangUpGuest: ({ guest }: { guest: string }) => guests.hangUp(guest),
        removeGuest: ({ guest }: { guest: string }) => guests.remove(guest),
        guestCalls: ({ guest, host, isContest }: GuestCall) =>
          guests.call(guest, service.account(host).id, isContest ?? false),
        /** He stands in the list of viewers who want to be called. */
        fanAsks: async ({ liveId, reason }: { liveId: string; reason: string }) => {
          const { id: userId, nick: userNick } = await guests.add();
          const { topic } = service.live(liveId);
          const waitingTimeStamp = String(Date.now());
          const fan = { userId, userNick, reason, waitingTimeStamp };
          audience.wantsCall(topic, fan);
          service.tell(liveId, {
            msgHeader: { subType: PushMessageType.NEW_BCLINKMIC_MSG },
            msgData: fan,
          });
          return fan;
        },
        setRinging: ({ seconds }: { seconds: number }) => {
          rooms.rooms.ringing = 1000 * seconds;
        },
        cutRoomLine: ({ name, isCut }: { name: string; isCut: boolean }) =>
          rooms.cut(service.account(name).id, isCut),
        /** Gives how many packets have gone through it. */
        useRelay: ({ always }: { always: boolean }) => {
          service.relay.isOnlyWay = always;
          return service.relay.carried;
        },
        raiseScore: ({ name, by, viewer = "小满" }: Raise) => {
          const contest = contests.raise(service.account(name).id, by, viewer);
          if (!contest) throw new Error(`${name} is in no contest that runs`);
          tellGame(contest);
        },
        setContestTimes: (times: { preparing: number; running: number }) => {
          contests.times = times;
        },
      },
      buttons: [
        {
          text: "A guest host comes",
          switch: "addGuest",
          fields: { manner: { label: "When he is called", options: manners } },
        },
        {
          text: "Change what he does",
          switch: "setGuestManner",
          fields: {
            guest: { label: "Guest", value: "guest1", required: true },
            manner: { label: "When he is called", options: manners },
          },
        },
        {
          text: "He calls",
          switch: "guestCalls",
          fields: {
            guest: { label: "Guest", value: "guest1", required: true },
            host: { label: "Host's name", value: "ahe", required: true },
            isContest: { label: "for a contest", type: "checkbox" },
          },
        },
        {
          text: "Mute or open him",
          switch: "muteGuest",
          fields: {
            guest: { label: "Guest", value: "guest1", required: true },
            muted: { label: "muted", type: "checkbox", value: true },
          },
        },
        {
          text: "He hangs up",
          switch: "hangUpGuest",
          fields: { guest: { label: "Guest", value: "guest1", required: true } },
        },
        {
          text: "His program dies",
          switch: "removeGuest",
          fields: { guest: { label: "Guest", value: "guest1", required: true } },
        },
        {
          text: "A viewer asks to be called",
          switch: "fanAsks",
          fields: {
            liveId: { label: "Live", type: "live" },
            reason: { label: "Why", value: "想问问釉色", required: true },
          },
        },
        {
          text: "How long a call rings",
          switch: "setRinging",
          fields: { seconds: { label: "Seconds", type: "number", value: 30 } },
        },
        {
          text: "Break a host's line to the rooms",
          switch: "cutRoomLine",
          fields: {
            name: { label: "Host's name", value: "ahe", required: true },
            isCut: { label: "broken", type: "checkbox", value: true },
          },
        },
        {
          text: "Hosts and the relay",
          switch: "useRelay",
          fields: { always: { label: "new calls go through it", type: "checkbox", value: true } },
        },
        {
          text: "Raise a score",
          switch: "raiseScore",
          fields: {
            name: { label: "Host's name", value: "ahe", required: true },
            by: { label: "by", type: "number", value: 100 },
            viewer: { label: "Viewer", value: "小满" },
          },
        },
        {
          text: "Length of contests",
          switch: "setContestTimes",
          fields: {
            preparing: { label: "Preparing, seconds", type: "number", value: 10 },
            running: { label: "Running, seconds", type: "number", value: 180 },
          },
        },
      ],
    };
  },
});

interface Raise {
  name: string;
  by: number;
  viewer?: string;
}
interface GuestCall {
  guest: string;
  host: string;
  isContest?: boolean;
}
const manners = { accept: "he accepts", refuse: "he refuses", silent: "he does not answer" };

export default coStreamingSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    coStreaming: typeof coStreamingSubject;
  }
}
