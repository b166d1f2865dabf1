import { randomBytes } from "node:crypto";

import { LiveRoomStatus, LiveStatus, StreamStatus } from "#common/live.ts";
import { type Fields, isSameString } from "#common/text.ts";
import type { Account } from "#localservice/accounts.ts";
import { Refusal } from "#localservice/answer.ts";
import { SavedState } from "#localservice/savedState.ts";

export interface Live {
  id: string;
  /** The main account that it belongs to; its sub-accounts work on it too. */
  accountId: string;
  title: string;
  /** Names its push messages and comments. */
  topic: string;
  landscape: boolean;
  /** Only the host's own people see it. */
  onlyPrivacy: boolean;
  /** Milliseconds since 1970, as all times here. */
  appointmentTime: number;
  startTime?: number;
  endTime?: number;
  roomStatus: LiveRoomStatus;
  /** Two devices push it, so that one may fail. */
  guaranteed?: boolean;
  /** Ids of what viewers can buy in it, in the order of its links. */
  goods?: string[];
  /** Its viewers see a cover, until a time or until the service takes it back. */
  punishment?: Punishment;
  /** Names its stream at the ingest; whoever has it may push. */
  streamKey: string;
}

/** As the program is told of it, with when it ends. */
export interface Punishment extends Fields {
  punishTime?: number;
  until?: number;
}

export type LivePlan = Partial<
  Pick<Live, "title" | "landscape" | "onlyPrivacy" | "appointmentTime" | "guaranteed" | "goods">
>;

/**
 * A live's stream, the one that a second device sends in reserve, and the one without what lies above the
 * camera. Each is pushed under the live's key, the last two with their name behind it.
 */
export type StreamLine = "main" | "reserve" | "pure";
const LINES_BESIDE = ["reserve", "pure"] as const;

export function keyOfLine({ streamKey }: Live, line: StreamLine): string {
  return line === "main" ? streamKey : `${streamKey}-${line}`;
}

const DAY = 86_400_000;

/** The hosts' lives and what state they are in. */
export class Lives {
  readonly #lives: SavedState<Live[]>;
  /** What arrives at this moment: keys of lines. */
  readonly #arriving = new Set<string>();

  constructor(folder: string) {
    this.#lives = new SavedState<Live[]>(folder, "lives", () => []);
  }

  get all(): readonly Live[] {
    const now = Date.now();
    for (const live of this.#lives.value)
      if (live.roomStatus === LiveRoomStatus.READY && live.appointmentTime + DAY < now)
        live.roomStatus = LiveRoomStatus.OUTDATED;
    return this.#lives.value;
  }

  byId(id: string | number): Live | undefined {
    return this.all.find((live) => live.id === String(id));
  }

  byTopic(topic: string): Live | undefined {
    return this.all.find((live) => live.topic === topic);
  }

  /** Newest first. */
  of(account: Account): Live[] {
    return this.all.filter((live) => live.accountId === ownerOf(account)).toReversed();
  }

  /** The live, if it is the account's own. */
  own(id: string | number, account: Account): Live {
    const live = this.byId(id);
    if (!live) throw new Refusal("FAIL_BIZ_LIVE_NOT_EXIST::直播不存在");
    if (live.accountId !== ownerOf(account))
      throw new Refusal("FAIL_BIZ_NO_PERMISSION::没有权限操作该直播");
    return live;
  }

  create(account: Account, plan: LivePlan): Live {
    const id = String(Date.now());
    return this.#lives.change((lives) => {
      const live: Live = {
        id,
        accountId: ownerOf(account),
        title: `${account.nick}的直播`,
        topic: `live-${id}`,
        landscape: false,
        onlyPrivacy: false,
        appointmentTime: Date.now(),
        ...plan,
        roomStatus: LiveRoomStatus.READY,
        streamKey: newKey(id),
      };
      lives.push(live);
      return live;
    });
  }

  /** Its stream is expected under another name from now on, and no more under the one that it had. */
  renewKey(live: Live): void {
    this.#lives.change(() => {
      live.streamKey = newKey(live.id);
    });
  }

  edit(live: Live, plan: LivePlan): void {
    this.#lives.change(() => Object.assign(live, plan));
  }

  start(live: Live, account: Account): void {
    if (!account.mayPublish) throw new Refusal("FAIL_BIZ_NO_PERMISSION::该账号没有开播权限");
    if (live.roomStatus === LiveRoomStatus.LIVING) return;
    if (live.roomStatus !== LiveRoomStatus.READY)
      throw new Refusal("FAIL_BIZ_LIVE_END::直播已结束或已过期");
    if (this.all.some((one) => one.accountId === live.accountId && isLiving(one)))
      throw new Refusal("FAIL_BIZ_LIVE_EXIST::该用户已经有直播内容");
    this.#lives.change(() => {
      live.roomStatus = LiveRoomStatus.LIVING;
      live.startTime = Date.now();
    });
  }

  end(live: Live): void {
    if (live.roomStatus === LiveRoomStatus.END) return;
    this.#lives.change(() => {
      live.roomStatus = LiveRoomStatus.END;
      live.endTime = Date.now();
    });
  }

  /** What the program has been told: `isEffect` false takes the last one back. */
  punish(live: Live, told: Fields): void {
    const seconds = Number(told["punishTime"]) || 0;
    const until = seconds > 0 ? { until: Date.now() + 1000 * seconds } : {};
    this.#lives.change(() => {
      if (isSameString(told["isEffect"], true)) live.punishment = { ...told, ...until };
      else if (isSameString(told["punishId"], live.punishment?.["punishId"]))
        delete live.punishment;
    });
  }

  /** The one that holds, with the seconds that are left of it; without them it has no end of its own. */
  punishmentOf({ punishment }: Live): Punishment | undefined {
    if (!punishment) return undefined;
    const { until, punishTime: _, ...told } = punishment;
    if (until === undefined) return told;
    const left = Math.ceil((until - Date.now()) / 1000);
    return left > 0 ? { ...told, punishTime: left } : undefined;
  }

  /** Whether the ingest may take the stream of that name: only that of a live that has begun. */
  expecting(name: string): { live: Live; line: StreamLine } | undefined {
    const line = LINES_BESIDE.find((each) => name.endsWith(`-${each}`)) ?? "main";
    const live = this.all.find((each) => keyOfLine(each, line) === name && isLiving(each));
    return live && (line !== "reserve" || live.guaranteed) ? { live, line } : undefined;
  }

  streamChanged(live: Live, line: StreamLine, arriving: boolean): void {
    if (arriving) this.#arriving.add(keyOfLine(live, line));
    else this.#arriving.delete(keyOfLine(live, line));
  }

  isArriving(live: Live, line: StreamLine): boolean {
    return this.#arriving.has(keyOfLine(live, line));
  }

  /** What viewers see: the reserve when the main stream fails. */
  seenLine(live: Live): "main" | "reserve" | undefined {
    return (["main", "reserve"] as const).find((line) => this.isArriving(live, line));
  }

  isOnAir(live: Live): boolean {
    return this.seenLine(live) !== undefined;
  }

  streamStatus(live: Live): StreamStatus {
    if (this.isOnAir(live)) return StreamStatus.LIVING;
    return live.roomStatus === LiveRoomStatus.END ? StreamStatus.END : StreamStatus.READY;
  }

  /** What a check of the live says: on air only while its stream really arrives. */
  status(live: Live): LiveStatus {
    if (live.roomStatus === LiveRoomStatus.LIVING)
      return this.isOnAir(live) ? LiveStatus.LIVE : LiveStatus.PAUSE;
    if (live.roomStatus !== LiveRoomStatus.READY) return LiveStatus.END;
    return live.appointmentTime > Date.now() ? LiveStatus.APPOINTMENT : LiveStatus.NOTSTART;
  }
}

const newKey = (liveId: string) => `${liveId}-${randomBytes(9).toString("hex")}`;

export function ownerOf(account: Account): string {
  return account.mainAccountId ?? account.id;
}

function isLiving(live: Live): boolean {
  return live.roomStatus === LiveRoomStatus.LIVING;
}
