import { join } from "node:path";

import {
  LinkMicRoomEvent,
  LinkMicRoomMode,
  LinkMicType,
  type CallRecord,
  type RoomEvent,
  type RoomReply,
} from "#common/linkmic.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { type Account, avatarOf } from "#localservice/accounts.ts";
import type { Contests } from "#localservice/linkmic/contests.ts";
import { GuestBrowser } from "#localservice/linkmic/guestBrowser.ts";
import type { Service } from "#localservice/subject.ts";

/** What a guest does when he is called. */
export type Manner = "accept" | "refuse" | "silent";

interface Guest {
  readonly account: Account;
  readonly page: string;
  manner: Manner;
}

const NICKS = ["山月的茶席", "小满布艺", "老周的木头铺", "阿月手作", "松风茶庄", "桃桃的花店"];
const THINKS = 2000;
const DAY = 86_400;
/** So often his viewers give him something while a contest runs. */
const GIFTS_EVERY = 4000;

const nobodyCame: ReadonlySet<LinkMicRoomEvent> = new Set([
  LinkMicRoomEvent.REMOTE_REFUSE,
  LinkMicRoomEvent.CALL_TIMEOUT,
  LinkMicRoomEvent.INVITE_REMOTE_FAILED,
]);

/**
 * Hosts who are always there, so that whoever tries the program alone has somebody to call: each moves,
 * speaks and answers. Their pictures and voices come from pages in a browser without a window.
 */
export class GuestHosts {
  readonly #service: Service;
  readonly #contests: Contests;
  readonly #browser: GuestBrowser;
  readonly #guests = new Map<string, Guest>();
  /** Called when a guest's page has opened his line. */
  readonly #arrivals = new Map<string, () => void>();

  constructor(service: Service, contests: Contests) {
    this.#service = service;
    this.#contests = contests;
    this.#browser = new GuestBrowser(join(service.folder, "guests"));
    service.rooms.onReply((user, reply) => this.#hear(user, reply));
    const gifts = setInterval(() => {
      for (const id of this.#guests.keys())
        contests.raise(id, 10 + Math.floor(Math.random() * 90), "老陈不喝茶");
    }, GIFTS_EVERY);
    gifts.unref();
  }

  /** Comes, is on the air, and can be called. */
  async add(manner: Manner = "accept"): Promise<{ name: string; nick: string; id: string }> {
    const { accounts, lives, seals } = this.#service;
    const number = NICKS.findIndex((_, index) => !this.#byName(`guest${index + 1}`));
    const nick = NICKS[number];
    if (nick === undefined) throw new Error("all guests are here already");
    const account = accounts.put({ name: `guest${number + 1}`, nick });
    const live =
      lives.of(account).find(({ roomStatus }) => roomStatus === LiveRoomStatus.LIVING) ??
      lives.create(account, { title: `${nick}的直播` });
    lives.start(live, account);
    const ticket = seals.ticket("room", { accountId: account.id }, DAY);
    const address = new URL("/guest", settings.livePlatformAddress);
    const facts = { room: settings.roomAddress, ticket, number: String(number) };
    address.search = new URLSearchParams(facts).toString();
    const arrival = new Promise<void>((resolve) => this.#arrivals.set(account.id, resolve));
    const page = await this.#browser.open(address.href);
    this.#guests.set(account.id, { account, page, manner });
    await arrival; // a call before that reaches nobody
    return { name: account.name, nick, id: account.id };
  }

  has(user: string): boolean {
    return this.#guests.has(user);
  }

  /** Those who could begin a contest now. */
  get free(): string[] {
    return [...this.#guests.keys()].filter((id) => !this.#service.rooms.rooms.isBusy(id));
  }

  setManner(name: string, manner: Manner): void {
    this.#guest(name).manner = manner;
  }

  mute(name: string, muted: boolean): void {
    const { id } = this.#guest(name).account;
    this.#service.rooms.rooms.take(id, { say: "mute", user: id, muted });
  }

  hangUp(name: string): void {
    this.#service.rooms.rooms.take(this.#guest(name).account.id, { say: "leave" });
  }

  /** He calls a host, for a talk or for a contest. */
  call(name: string, user: string, isContest: boolean): void {
    const { account } = this.#guest(name);
    const { rooms } = this.#service.rooms;
    const type = isContest ? LinkMicType.BB_PK : LinkMicType.BB;
    rooms.take(account.id, {
      say: "open",
      type,
      mode: LinkMicRoomMode.SIDE_BY_SIDED,
      config: "1",
    });
    const { times } = this.#contests;
    const contest = isContest && {
      pkId: this.#contests.create(account.id).id,
      pkPreparigTime: times.preparing,
      pkTimeout: times.running,
      pkType: 4,
    };
    rooms.take(account.id, {
      say: "invite",
      user,
      record: { ...this.#recordOf(account), linkmicType: isContest ? "BB_PK" : "BB", ...contest },
    });
  }

  /** As when his program is killed. */
  remove(name: string): void {
    const { account, page } = this.#guest(name);
    const { lives } = this.#service;
    this.#guests.delete(account.id);
    this.#browser.close(page);
    for (const live of lives.of(account))
      if (live.roomStatus === LiveRoomStatus.LIVING) lives.end(live);
    if (this.#guests.size === 0) this.#browser.end();
  }

  #byName(name: string): Guest | undefined {
    return [...this.#guests.values()].find(
      ({ account }) => account.name === name || account.nick === name,
    );
  }

  #guest(name: string): Guest {
    const guest = this.#byName(name);
    if (!guest) throw new Error(`no guest ${name}`);
    return guest;
  }

  #recordOf({ id, nick }: Account): CallRecord {
    const live = this.#service.lives.all.find(
      ({ accountId, roomStatus }) => accountId === id && roomStatus === LiveRoomStatus.LIVING,
    );
    return { nick, nickName: nick, userId: id, avatarURL: avatarOf(id), room_id: live?.id ?? "" };
  }

  #hear(user: string, reply: RoomReply): void {
    if (reply.say === "welcome") this.#arrivals.get(user)?.();
    const guest = this.#guests.get(user);
    if (!guest) return;
    // his page has lost its line for a moment and knows of no room
    const room = reply.say === "welcome" && this.#service.rooms.rooms.roomOf(user);
    if (room) this.#service.rooms.rooms.take(user, { say: "back", channel: room.id });
    if (reply.say !== "event") return;
    const { event } = reply;
    if (nobodyCame.has(event.event)) this.hangUp(guest.account.name);
    else if (event.event === LinkMicRoomEvent.REMOTE_NEW_CALL && guest.manner !== "silent")
      setTimeout(() => this.#answer(guest, event), THINKS);
  }

  #answer({ account, manner }: Guest, { userId = "", linkType, ext = "{}" }: RoomEvent): void {
    const { rooms } = this.#service.rooms;
    const accept = manner === "accept" && !rooms.roomOf(account.id);
    const { pkId } = JSON.parse(ext) as { pkId?: string | number };
    if (accept && linkType === LinkMicType.BB_PK && pkId !== undefined)
      this.#contests.accept(String(pkId), account.id);
    const reasonCode = manner === "accept" ? "linked" : "manual";
    const record = { ...this.#recordOf(account), ...(!accept && { reasonCode }) };
    rooms.take(account.id, { say: "answer", user: userId, accept, record });
  }
}
