import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Gift } from "#platform/media/programme/running.ts";

/** A film that stands still for so many milliseconds has ended: others wait for it. */
const PATIENCE = 8000;
/** So much wider than high. */
const FLAT = 1.5;

/** Gift effects lie over the page, and the mouse goes through them. */
export class GiftLayer {
  readonly #layer = document.createElement("div");
  #gift: Gift | null | undefined;
  #videos: HTMLVideoElement[] = [];
  #watch: number | undefined;

  constructor() {
    Object.assign(this.#layer.style, {
      position: "fixed",
      inset: "0",
      zIndex: "150", // below dialogs
      pointerEvents: "none",
    });
    document.body.append(this.#layer);
  }

  update(mirror: Mirror): void {
    const { gift } = mirror.state.running;
    if (gift === this.#gift) return;
    const isSame = gift?.id === this.#gift?.id;
    this.#gift = gift;
    const places = gift?.places.filter(({ window }) => window === mirror.window) ?? [];
    if (!isSame || places.length !== this.#videos.length) {
      this.#clear();
      if (gift && places.length > 0) {
        this.#videos = places.map(() => this.#play(gift, mirror));
        this.#watchOver(gift, mirror);
      }
    }
    for (const [index, { x, y, width, height }] of places.entries())
      Object.assign(this.#videos[index]!.style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
        // films stand upright: a flat place shows their middle
        objectFit: width > FLAT * height ? "cover" : "contain",
      });
  }

  close(): void {
    this.#clear();
    this.#layer.remove();
  }

  /** What is transparent in the film shows what lies beneath. */
  #play({ id, address }: Gift, mirror: Mirror): HTMLVideoElement {
    const video = document.createElement("video");
    Object.assign(video, { muted: true, autoplay: true, src: address });
    Object.assign(video.style, { position: "absolute", objectPosition: "50% 43%" });
    video.addEventListener("ended", () => mirror.tell("endGift", id, true));
    video.addEventListener("error", () => mirror.tell("endGift", id, false));
    this.#layer.append(video);
    return video;
  }

  /** A film whose data stops coming tells of no error. */
  #watchOver({ id }: Gift, mirror: Mirror): void {
    let before = -1;
    this.#watch = window.setInterval(() => {
      const now = this.#videos[0]?.currentTime ?? 0;
      if (now === before) mirror.tell("endGift", id, false);
      before = now;
    }, PATIENCE);
  }

  #clear(): void {
    clearInterval(this.#watch);
    for (const video of this.#videos) {
      video.removeAttribute("src"); // ends its download
      video.remove();
    }
    this.#videos = [];
  }
}
