import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import type { Live } from "#localservice/lives.ts";
import { cardPlace } from "#localservice/looks/explainedCard.ts";
import type { PushHub } from "#localservice/pushHub.ts";

/** One of the goods, since the moment at which its host began to talk about it. */
interface Explained {
  readonly itemId: string;
  readonly since: number;
  isSeen: boolean;
}

/** It takes the host's place before his viewers. */
export interface GoodsFilm {
  readonly itemId: string;
  readonly videoUrl: string;
  readonly materialId: string;
}

/** A program that shows the card to viewers says so at once. */
const SEEN_WITHIN = 2500;

/**
 * Which of the goods each host talks about at this moment. His program shows viewers a card of it beside him, and
 * what he has chosen for it in its window of decorations; how long he talks about it stands below his preview.
 */
export class Explanations {
  readonly #push: PushHub;
  /** By live, as all that follows. */
  readonly #current = new Map<string, Explained>();
  /** The newest one: the program asks for it again and again, in case it has missed the message. */
  readonly #cards = new Map<string, { effectiveTime: number }>();
  readonly #films = new Map<string, GoodsFilm>();

  constructor(push: PushHub) {
    this.#push = push;
  }

  of({ id }: Live): Explained | undefined {
    return this.#current.get(id);
  }
  cardOf({ id }: Live): { effectiveTime: number } | undefined {
    return this.#cards.get(id);
  }
  filmOf({ id }: Live): GoodsFilm | undefined {
    return this.#films.get(id);
  }

  /** Viewers have no card yet: in director mode it stands in the preview until the host shows it to them. */
  isWaiting(live: Live): boolean {
    const { isSeen = true, since = 0 } = this.of(live) ?? {};
    return !isSeen && since + SEEN_WITHIN < Date.now();
  }
  noteSeen(live: Live, itemId: string): void {
    const explained = this.of(live);
    if (explained?.itemId === itemId) explained.isSeen = true;
  }

  /** Whether his program hears of it. */
  begin(live: Live, itemId: string): boolean {
    this.#current.set(live.id, { itemId, since: Date.now(), isSeen: false });
    this.#sendCard(live, itemId, {
      infoCards: [{ picUrl: `${settings.contentAddress}/goods/${itemId}/card.png` }],
      extendInfo: JSON.stringify(cardPlace(live)),
    });
    return this.#tell(live);
  }

  end(live: Live): boolean {
    const explained = this.of(live);
    this.#current.delete(live.id);
    // one without pictures takes the last one away
    if (explained) this.#sendCard(live, explained.itemId, {});
    return this.#tellRest(live);
  }

  showFilm(live: Live, film: GoodsFilm): boolean {
    this.#films.set(live.id, film);
    return this.#tell(live);
  }

  hideFilm(live: Live): boolean {
    this.#films.delete(live.id);
    return this.#tellRest(live);
  }

  #sendCard({ id, topic }: Live, itemId: string, content: object): void {
    const card = {
      liveId: id,
      itemId,
      templateId: "1",
      effectiveTime: Date.now(),
      cardApplyScene: 0,
      ...content,
    };
    this.#cards.set(id, card);
    this.#push.send(topic, {
      msgHeader: { subType: PushMessageType.AIINFORMCARD },
      msgData: card,
    });
  }

  #tell(live: Live): boolean {
    const film = this.filmOf(live);
    const { itemId = film?.itemId, since } = this.of(live) ?? {};
    const receivers = this.#push.send(live.topic, {
      msgHeader: { subType: PushMessageType.SHORT_VIDEO_UPDATE, extParams: { isAdd: true } },
      msgData: {
        itemId,
        liveId: live.id,
        extendVal: {
          timepoint: since,
          itemMaterialUrl: film?.videoUrl,
          itemMaterialId: film?.materialId,
        },
      },
    });
    return receivers > 0;
  }

  /** One message ends film, clock and decoration together. */
  #tellRest(live: Live): boolean {
    const message = { msgHeader: { subType: PushMessageType.STOP_SHORT_VIDEO }, msgData: {} };
    const isHeard = this.#push.send(live.topic, message) > 0;
    if (this.of(live) ?? this.filmOf(live)) this.#tell(live);
    return isHeard;
  }
}
