import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import type { Colours } from "#platform/media/engine/pixels/frames.ts";
import { videoFramesOf } from "#platform/media/trackFrames.ts";

export interface CaptureWish {
  /** The same for all that can share one capture. */
  readonly key: string;
  open(): Promise<MediaStream>;
  readonly colours?: Colours;
}

export interface CaptureUser {
  /** `track` is there as long as it works. */
  started(track: MediaStreamTrack): void;
  /** It could not be opened, or ended; it is tried again until nobody wants it. */
  failed(error: unknown): void;
}

interface Capture {
  readonly wish: CaptureWish;
  readonly users: Set<CaptureUser>;
  track: MediaStreamTrack | undefined;
  /** Waits for the next try. */
  timer: number;
  isOpening: boolean;
}

const TRY_AGAIN = 2000;

/** Cameras, screens and windows, each opened once however many sources show it. */
export class SharedCaptures {
  readonly #captures = new Map<string, Capture>();
  readonly #openFeed: DeviceTools["openFeed"];
  readonly #closeFeed: (id: string) => void;

  constructor(openFeed: DeviceTools["openFeed"], closeFeed: (id: string) => void) {
    this.#openFeed = openFeed;
    this.#closeFeed = closeFeed;
    // a camera that was put back in does not wait for its turn
    navigator.mediaDevices.addEventListener("devicechange", () => this.retry());
  }

  /** Returns what ends the use. */
  use(wish: CaptureWish, user: CaptureUser): () => void {
    let capture = this.#captures.get(wish.key);
    if (!capture) {
      capture = { wish, users: new Set(), track: undefined, timer: 0, isOpening: false };
      this.#captures.set(wish.key, capture);
    }
    const used = capture;
    used.users.add(user);
    if (used.track) user.started(used.track);
    else void this.#open(used);
    return () => {
      used.users.delete(user);
      if (used.users.size > 0 || this.#captures.get(wish.key) !== used) return;
      this.#captures.delete(wish.key);
      this.#stop(used);
    };
  }

  retry(): void {
    for (const capture of this.#captures.values()) if (!capture.track) void this.#open(capture);
  }

  async #open(capture: Capture): Promise<void> {
    clearTimeout(capture.timer);
    if (capture.isOpening || capture.track) return;
    capture.isOpening = true;
    try {
      const [track] = (await capture.wish.open()).getVideoTracks();
      if (!track) throw new Error("the device gives no picture");
      if (capture.users.size === 0) {
        track.stop(); // the feed of that name may be another capture's by now
        return;
      }
      capture.track = track;
      track.addEventListener("ended", () => {
        this.#stop(capture);
        this.#fail(capture, new DOMException("the device has gone", "NotFoundError"));
      });
      this.#openFeed(capture.wish.key, videoFramesOf(track), capture.wish.colours);
      for (const user of capture.users) user.started(track);
    } catch (error) {
      this.#fail(capture, error);
    } finally {
      capture.isOpening = false;
    }
  }

  #fail(capture: Capture, error: unknown): void {
    if (capture.users.size === 0) return;
    for (const user of capture.users) user.failed(error);
    capture.timer = window.setTimeout(() => void this.#open(capture), TRY_AGAIN);
  }

  #stop(capture: Capture): void {
    clearTimeout(capture.timer);
    if (capture.track) this.#closeFeed(capture.wish.key);
    capture.track?.stop();
    capture.track = undefined;
  }
}
