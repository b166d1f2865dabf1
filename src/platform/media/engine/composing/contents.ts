import { SourceType } from "#common/sources.ts";
import { Feed } from "#platform/media/engine/composing/feed.ts";
import { FilmTurn } from "#platform/media/engine/composing/filmTurn.ts";
import type { Show, Teller } from "#platform/media/engine/composing/show.ts";
import { FilterChain } from "#platform/media/engine/filters/filterChain.ts";
import { type LeftOff, wasSeen } from "#platform/media/engine/leftOff.ts";
import { type ShowName, makerOf } from "#platform/media/engine/makers.ts";
import type { Colours } from "#platform/media/engine/pixels/frames.ts";
import type { Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";
import { ColourShow } from "#platform/media/engine/sources/colour.ts";
import { ImageShow } from "#platform/media/engine/sources/image.ts";
import { SlidesShow } from "#platform/media/engine/sources/slides.ts";
import { TextShow } from "#platform/media/engine/sources/text.ts";
import type { Filter, Programme, Source, Uuid } from "#platform/media/programme/programme.ts";
import type { SourceFacts } from "#platform/media/programme/running.ts";
import { settingsOf } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

/** Pictures that are made here; other sources get frames from the engine's main thread. */
const shows: Readonly<Record<ShowName, (tell: Teller, left?: LeftOff) => Show>> = {
  image: (tell) => new ImageShow(tell),
  text: () => new TextShow(),
  slides: (tell, left) => new SlidesShow(tell, left),
  colour: () => new ColourShow(),
};

/** In milliseconds; `back`: it is on the air, where its last picture stands meanwhile. */
const PATIENCE = { new: 5000, back: 1500 };

interface Content {
  source: Source;
  readonly show: Show | undefined;
  readonly filters: FilterChain;
  turn?: FilmTurn | undefined;
  /** The filters' records as they were last seen. */
  seen: readonly (Filter | undefined)[];
}

/** What every source of the programme shows at the moment, before and after its filters. */
export class Contents {
  readonly #tellerOf: (source: Uuid) => Teller;
  readonly #contents = new Map<Uuid, Content>();
  readonly #feeds = new Map<string, Feed>();
  #feedOf: Readonly<Record<Uuid, string>> = {};
  /** The feed whose picture each source showed last. */
  readonly #seen = new Map<Uuid, Feed>();
  readonly #ended = new Set<Feed>();
  #hasBegun = false;

  constructor(tellerOf: (source: Uuid) => Teller) {
    this.#tellerOf = tellerOf;
  }

  /** `set` and `left`: as for the devices. */
  update(
    sources: Programme["sources"],
    filters: Programme["filters"],
    set: ReadonlySet<Uuid>,
    left: Readonly<Record<Uuid, LeftOff>> = {},
  ): void {
    for (const [uuid, content] of this.#contents)
      if (!sources[uuid]) {
        content.show?.close();
        content.turn?.free();
        content.filters.close();
        this.#contents.delete(uuid);
        this.#seen.delete(uuid);
      }
    for (const source of Object.values(sources)) {
      try {
        this.#updateOne(source, filters, set.has(source.uuid), left[source.uuid]);
      } catch (error) {
        console.error("[engine] settings that cannot be used", error); // the others still get theirs
      }
    }
    this.#hasBegun = true;
  }

  #updateOne(source: Source, filters: Programme["filters"], isSet: boolean, left?: LeftOff): void {
    let content = this.#contents.get(source.uuid);
    const isNew = !content;
    if (!content) {
      const { show: name } = makerOf(source);
      const show = name && shows[name](this.#tellerOf(source.uuid), left);
      content = { source, show, filters: new FilterChain(this.#patienceFor(left)), seen: [] };
      this.#contents.set(source.uuid, content);
    }
    if (isNew || isSet) content.show?.update(settingsOf(source));
    if (isNew || source !== content.source) content.filters.setSource(source);
    content.source = source;
    const now = source.filters.map((uuid) => filters[uuid]);
    if (now.length === content.seen.length && now.every((one, i) => one === content?.seen[i]))
      return;
    content.seen = now;
    content.filters.update(now.filter((filter) => filter !== undefined));
  }

  /** How long a camera may wait for its looks: what the program begins with is there at once. */
  #patienceFor(left: LeftOff | undefined): number {
    if (wasSeen(left)) return PATIENCE.back;
    return this.#hasBegun ? PATIENCE.new : 0;
  }

  addFeed(id: string, frames: ReadableStream<VideoFrame>, colours: Colours): void {
    const last = this.#feeds.get(id);
    this.#feeds.set(id, new Feed(frames, colours));
    if (last) this.#ended.add(last);
    this.#closeEnded();
  }

  removeFeed(id: string): void {
    const feed = this.#feeds.get(id);
    this.#feeds.delete(id);
    if (feed) this.#ended.add(feed);
    this.#closeEnded();
  }

  /** A film's last picture stays until the one that follows, or the same one again, has its first. */
  #closeEnded(): void {
    for (const feed of this.#ended) {
      const isSeen = [...this.#seen].some(
        ([source, seen]) => seen === feed && this.#feedFor(source) === feed,
      );
      if (isSeen) continue;
      this.#ended.delete(feed);
      feed.close();
    }
  }

  /** A feed's newest picture, also when no source shows it. */
  async pictureOf(id: string): Promise<Picture | undefined> {
    const feed = this.#feeds.get(id);
    await feed?.refresh();
    return feed?.texture.picture;
  }

  /** The feeds that have had a picture, with its size. */
  *feedSizes(): Iterable<[id: string, size: { width: number; height: number }]> {
    for (const [id, { texture }] of this.#feeds)
      if (texture.width > 0) yield [id, { width: texture.width, height: texture.height }];
  }

  /** Several sources may show one feed. */
  assignFeeds(feedOf: Readonly<Record<Uuid, string>>): void {
    this.#feedOf = feedOf;
  }

  /** Brings what these sources show up to date. */
  async refresh(sources: Iterable<Uuid>, now: number): Promise<void> {
    const feeds = new Map<Uuid, Feed>();
    for (const uuid of sources) {
      this.#contents.get(uuid)?.show?.advance?.(now);
      const feed = this.#nextFeedOf(uuid);
      if (feed) feeds.set(uuid, feed);
    }
    await Promise.all([...new Set(feeds.values())].map((feed) => feed.refresh()));
    for (const [uuid, feed] of feeds) {
      if (!feed.texture.picture) continue;
      this.#turn(uuid, feed, now);
      this.#seen.set(uuid, feed);
    }
    if (this.#ended.size > 0) this.#closeEnded();
  }

  /** A carousel's next film comes in as the host has chosen it. */
  #turn(uuid: Uuid, feed: Feed, now: number): void {
    const content = this.#contents.get(uuid);
    const last = this.#seen.get(uuid);
    if (content?.source.type === SourceType.VLC_VIDEO && last && last !== feed) {
      content.turn?.free();
      content.turn = FilmTurn.between(last.texture, settingsOf(content.source), now);
    }
    if (!content?.turn || content.turn.advance(feed.texture, now)) return;
    content.turn.free();
    content.turn = undefined;
  }

  rawOf(source: Uuid): Texture | undefined {
    const turn = this.#contents.get(source)?.turn;
    if (turn) return turn.texture;
    return this.#contents.get(source)?.show?.texture ?? this.#feedFor(source)?.texture;
  }

  filteredOf(source: Uuid): Texture | undefined {
    const raw = this.rawOf(source);
    const { filters } = this.#contents.get(source) ?? {};
    const filtered = raw && filters?.run(raw);
    return filters?.isReady ? filtered : undefined;
  }

  control(source: Uuid, action: MediaAction, time?: number): void {
    this.#contents.get(source)?.show?.control?.(action, time);
  }

  /** The size of every source's picture, and how many frames a second come for it. */
  *facts(): Iterable<[source: Uuid, facts: Pick<SourceFacts, "width" | "height" | "activeFps">]> {
    for (const source of this.#contents.keys()) {
      const next = this.#nextFeedOf(source);
      const texture = next?.texture.width ? next.texture : this.rawOf(source);
      if (!texture) continue;
      const { width, height } = texture;
      yield [source, { width, height, activeFps: next?.rate ?? 0 }];
    }
  }

  #feedFor(source: Uuid): Feed | undefined {
    const next = this.#nextFeedOf(source);
    if (next?.texture.picture) return next;
    const { isCaptured } = makerOf(this.#contents.get(source)?.source);
    const isOpening = isCaptured && source in this.#feedOf;
    return next || isOpening ? (this.#seen.get(source) ?? next) : undefined;
  }

  #nextFeedOf(source: Uuid): Feed | undefined {
    const id = this.#feedOf[source];
    return id === undefined ? undefined : this.#feeds.get(id);
  }
}
