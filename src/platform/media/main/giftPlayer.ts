import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { GiftPlace } from "#platform/media/programme/running.ts";

/** No effect is as long: a page that shows one has hung. */
const LONGEST = 60_000;
const PLAYED = 0;
const FAILED = 1;

/**
 * One effect at a time over the pages of windows: each page draws it where it has a place there, and the
 * first one to end it ends it for all. Whoever has begun it always hears of the end.
 */
export class GiftPlayer {
  readonly #session: Session;
  #last = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(session: Session) {
    this.#session = session;
  }

  play(address: string, places: readonly GiftPlace[]): void {
    const id = ++this.#last;
    this.#session.report({ gift: { id, address, places } });
    clearTimeout(this.#timer);
    const isSeen = places.length > 0 && /^https?:/.test(address);
    this.#timer = setTimeout(() => this.end(id, false), isSeen ? LONGEST : 0);
  }

  /** The page has moved its area, or another window shows it now, or none. */
  place(places: readonly GiftPlace[]): void {
    const { gift } = this.#session.running;
    if (gift && places.length === 0) this.end(gift.id, false);
    else if (gift) this.#session.report({ gift: { ...gift, places } });
  }

  end(id: number, isPlayed: boolean): void {
    if (this.#session.running.gift?.id !== id) return;
    clearTimeout(this.#timer);
    this.#session.report({ gift: null });
    const info = { play_state: isPlayed ? PLAYED : FAILED };
    this.#session.tell({ type: NativeCallbackType.GIF_PLAYER_STATE, owner: "", info });
  }
}
