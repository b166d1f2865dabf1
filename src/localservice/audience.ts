import type { WaitingFan } from "#gateway/protocol/calls/linkMic.ts";
import { Refusal } from "#localservice/answer.ts";

export interface Comment {
  commentId: string;
  publisherId: string;
  publisherNick: string;
  content: string;
  /** Milliseconds since 1970. */
  timestamp: number;
}

/** Somebody who has come to a live. */
export interface Entry {
  id: string;
  nick: string;
  time: number;
}

export interface Gift {
  id: string;
  nick: string;
  name: string;
  count: number;
}

const KEPT_ENTRIES = 100;
const KEPT_COMMENTS = 500;
/** A watch page asks for the stream every few seconds; who has not asked for so long has gone. */
const GONE = 15_000;

interface Sum {
  readonly id: string;
  readonly nick: string;
  readonly sum: number;
}

/** How much came from whom in each live, from its beginning. */
class Sums {
  readonly #lives = new Map<string, Map<string, Sum>>();

  add(live: string, { id, nick, sum }: Sum): void {
    const sums = this.#lives.get(live) ?? new Map<string, Sum>();
    this.#lives.set(live, sums.set(id, { id, nick, sum: sum + (sums.get(id)?.sum ?? 0) }));
  }

  /** The most first. */
  ranking(live: string): Sum[] {
    const sums = [...(this.#lives.get(live)?.values() ?? [])];
    return sums.toSorted((one, other) => other.sum - one.sum);
  }
}

/** Who watches, what they say and give. Forgotten when the service ends. */
export class Audience {
  readonly #seen = new Map<string, Map<string, number>>();
  readonly #visitors = new Map<string, Set<string>>();
  readonly #entries = new Map<string, Entry[]>();
  readonly #comments = new Map<string, Comment[]>();
  readonly #said = new Sums();
  readonly #winners = new Map<string, Set<string>>();
  readonly #gifts = new Map<string, Gift[]>();
  readonly #given = new Sums();
  readonly #callers = new Map<string, WaitingFan[]>();
  /** Of the newest comment or entry. No id comes twice, or pages that are open take news for what they have. */
  #lastId = Date.now();

  see(liveId: string, viewer: string, nick = "观众"): void {
    if (!this.#visitors.get(liveId)?.has(viewer)) this.#enter(liveId, nick);
    const viewers = this.#seen.get(liveId) ?? new Map<string, number>();
    this.#seen.set(liveId, viewers.set(viewer, Date.now()));
    const visitors = this.#visitors.get(liveId) ?? new Set();
    this.#visitors.set(liveId, visitors.add(viewer));
  }

  #enter(liveId: string, nick: string): void {
    const entry = { id: String(++this.#lastId), nick, time: Date.now() };
    this.#entries.set(liveId, [entry, ...this.entries(liveId)].slice(0, KEPT_ENTRIES));
  }

  /** Newest first. */
  entries(liveId: string): Entry[] {
    return this.#entries.get(liveId) ?? [];
  }

  /** Everybody who has been there. */
  visitors(liveId: string): number {
    return this.#visitors.get(liveId)?.size ?? 0;
  }

  watching(liveId: string): number {
    const viewers = this.#seen.get(liveId) ?? new Map<string, number>();
    for (const [viewer, time] of viewers) if (time + GONE < Date.now()) viewers.delete(viewer);
    return viewers.size;
  }

  /** The newest ones, newest first. */
  gifts(liveId: string): Gift[] {
    return this.#gifts.get(liveId) ?? [];
  }

  /** Who gives most. */
  givers(liveId: string): Sum[] {
    return this.#given.ranking(liveId);
  }

  give(liveId: string, gift: Omit<Gift, "id">): Gift {
    const given = { ...gift, id: String(++this.#lastId) };
    this.#gifts.set(liveId, [given, ...this.gifts(liveId)].slice(0, KEPT_ENTRIES));
    this.#given.add(liveId, { id: gift.nick, nick: gift.nick, sum: gift.count });
    return given;
  }

  /** Who wants to talk with the host, in their order. */
  callers(topic: string): WaitingFan[] {
    return this.#callers.get(topic) ?? [];
  }

  wantsCall(topic: string, fan: WaitingFan): void {
    this.#callers.set(topic, [...this.callers(topic), fan]);
  }

  /** He talks with a host now. */
  isCalled(userId: string): void {
    for (const [topic, waiting] of this.#callers)
      this.#callers.set(
        topic,
        waiting.filter((fan) => fan.userId !== userId),
      );
  }

  /** The newest ones, newest last. */
  comments(topic: string): Comment[] {
    return this.#comments.get(topic) ?? [];
  }

  /** Who speaks most, the host too. */
  speakers(topic: string): Sum[] {
    return this.#said.ranking(topic);
  }

  commentCount(topic: string): number {
    return this.speakers(topic).reduce((count, { sum }) => count + sum, 0);
  }

  say(
    topic: string,
    publisherNick: string,
    content: string,
    publisherId = `viewer-${publisherNick}`,
  ): Comment {
    const comment: Comment = {
      commentId: String(++this.#lastId),
      publisherId,
      publisherNick,
      content,
      timestamp: Date.now(),
    };
    this.#comments.set(topic, [...this.comments(topic), comment].slice(-KEPT_COMMENTS));
    this.#said.add(topic, { id: publisherId, nick: publisherNick, sum: 1 });
    return comment;
  }

  /** Everyone who has spoken has the same chance, and wins once. */
  drawWinner(topic: string, hostId: string): string {
    const winners = this.#winners.get(topic) ?? new Set();
    const guests = this.speakers(topic).filter(({ id }) => id !== hostId);
    const nicks = guests.map(({ nick }) => nick).filter((nick) => !winners.has(nick));
    const winner = nicks[Math.floor(Math.random() * nicks.length)];
    if (winner === undefined)
      throw new Refusal(
        `FAIL_BIZ_LOTTERY::${winners.size > 0 ? "发过言的观众都中过奖了" : "还没有观众发言"}`,
      );
    this.#winners.set(topic, winners.add(winner));
    return winner;
  }
}
