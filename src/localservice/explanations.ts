import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import type { Live } from "#localservice/lives.ts";
import { goodsFilms } from "#localservice/looks/goodsFilms.ts";
import type { PushHub } from "#localservice/pushHub.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";

/** As the program is told of it. */
export interface Explained {
  itemId: string;
  videoUrl: string;
  materialId: string;
}
const filmOf = (itemId: string) => `/made/goods/${itemId}.mp4`;

/**
 * Which of the goods each host talks about at this moment. His program shows their film in his place, and what he
 * has chosen for them in its window of decorations: a card over the picture, a room behind him.
 */
export class Explanations {
  /** For the content's address. */
  readonly films;
  readonly #push: PushHub;
  /** By live. The program asks again and again, and a message tells it at once. */
  readonly #current = new Map<string, Explained>();
  /** The host's newest wish, while its film is being made. */
  readonly #wanted = new Map<string, string>();

  constructor(folder: string, push: PushHub) {
    this.films = madeMedia(
      folder,
      "goods",
      Object.fromEntries(Object.entries(goodsFilms).map(([id, film]) => [`${id}.mp4`, film])),
    );
    this.#push = push;
  }

  of({ id }: Live): Explained | undefined {
    return this.#current.get(id);
  }

  /** Makes their films now, one after another: he will not want to wait for them later. */
  async prepare(itemIds: readonly string[]): Promise<void> {
    for (const itemId of itemIds) await this.films.request(filmOf(itemId), { method: "HEAD" });
  }

  /** Whether his program hears of it. */
  async begin({ id, topic }: Live, itemId: string): Promise<boolean> {
    this.#wanted.set(id, itemId);
    await this.prepare([itemId]); // one that is still being made would not be played
    if (this.#wanted.get(id) !== itemId) return true; // he has pressed another button meanwhile
    const film = {
      itemId,
      videoUrl: settings.contentAddress + filmOf(itemId),
      materialId: `film-${itemId}`,
    };
    this.#current.set(id, film);
    const receivers = this.#push.send(topic, {
      msgHeader: { subType: PushMessageType.SHORT_VIDEO_UPDATE, extParams: { isAdd: true } },
      msgData: {
        itemId,
        liveId: id,
        extendVal: { itemMaterialUrl: film.videoUrl, itemMaterialId: film.materialId },
      },
    });
    return receivers > 0;
  }

  end({ id, topic }: Live): boolean {
    this.#wanted.delete(id);
    this.#current.delete(id);
    const receivers = this.#push.send(topic, {
      msgHeader: { subType: PushMessageType.STOP_SHORT_VIDEO },
      msgData: {},
    });
    return receivers > 0;
  }
}
