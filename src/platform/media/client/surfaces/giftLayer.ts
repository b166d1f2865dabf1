import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Gift } from "#platform/media/programme/running.ts";

/** Gift effects lie over the page, and the mouse goes through them. */
export class GiftLayer {
  readonly #layer = document.createElement("div");
  #gift: Gift | null | undefined;
  #videos: HTMLVideoElement[] = [];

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
      if (gift) this.#videos = places.map(() => this.#play(gift, mirror));
    }
    for (const [index, { x, y, width, height }] of places.entries())
      Object.assign(this.#videos[index]!.style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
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
    Object.assign(video.style, { position: "absolute", objectFit: "contain" });
    video.addEventListener("ended", () => mirror.tell("endGift", id, true));
    video.addEventListener("error", () => mirror.tell("endGift", id, false));
    this.#layer.append(video);
    return video;
  }

  #clear(): void {
    for (const video of this.#videos) {
      video.removeAttribute("src"); // ends its download
      video.remove();
    }
    this.#videos = [];
  }
}
