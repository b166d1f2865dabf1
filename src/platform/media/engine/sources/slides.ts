import { AdjustMode } from "#common/filters/adjustMode.ts";
import { MediaPlayState } from "#common/sources/mediaPlayState.ts";
import { MediaStateEvent } from "#common/sources/mediaStateEvent.ts";
import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import type { Show, Teller } from "#platform/media/engine/composing/show.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { loadPicture } from "#platform/media/engine/sources/loadPicture.ts";
import { drawBetween, fitInto } from "#platform/media/engine/sources/slideDrawing.ts";
import type { Size } from "#platform/media/programme/placement.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { filesIn, isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

interface Plan {
  readonly files: readonly string[];
  readonly isAutomatic: boolean;
  readonly transition: string;
  readonly slideTime: number;
  readonly speed: number;
  readonly loops: boolean;
}

/** Pictures one after the other, in a frame that holds the largest of them. */
export class SlidesShow implements Show {
  readonly texture = new Texture();
  readonly #tell: Teller;
  #plan = planOf({});
  #box: Size = { width: 0, height: 0 };
  #loading = new AbortController();
  #index = 0;
  #since = 0;
  #isPaused = false;
  #told = 0;
  #now = new Texture();
  /** The picture that comes in, from the moment it is loaded. */
  #next: { texture: Texture; begin: number | undefined } | undefined;

  constructor(tell: Teller) {
    this.#tell = tell;
  }

  update(settings: Settings): void {
    const before = this.#plan;
    this.#plan = planOf(settings);
    if (this.#plan.files.join("\n") === before.files.join("\n")) return;
    this.#loading.abort();
    this.#loading = new AbortController();
    this.#index = 0;
    void this.#begin(this.#plan.files, this.#loading.signal);
  }

  async #begin(files: readonly string[], signal: AbortSignal): Promise<void> {
    const sizes = await Promise.all(files.map((file) => sizeOf(file, signal)));
    if (signal.aborted) return;
    this.#box = {
      width: Math.max(0, ...sizes.map(({ width }) => width)),
      height: Math.max(0, ...sizes.map(({ height }) => height)),
    };
    if (this.#box.width === 0) {
      this.texture.free();
      this.texture.touch(0, 0);
      return;
    }
    this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING);
    this.#goTo(0);
  }

  #goTo(index: number): void {
    const { files } = this.#plan;
    const file = files[index];
    if (file === undefined || this.#box.width === 0) return;
    this.#index = index;
    this.#since = Infinity; // until it is there
    const { signal } = this.#loading;
    const loaded = new Texture();
    loadPicture(file, loaded, signal)
      .then((animation) => animation?.close())
      .catch((error: unknown) => {
        if (!signal.aborted) console.warn("[engine] slide", file, error);
      })
      .finally(() => {
        if (!signal.aborted && this.#index === index) {
          if (loaded.picture) {
            this.#next?.texture.free();
            this.#next = { texture: fitInto(this.#box, loaded), begin: undefined };
          } else this.#since = 0; // the next one comes at once
        }
        loaded.free();
      });
  }

  advance(now: number): void {
    const { isAutomatic, slideTime, speed, transition, files } = this.#plan;
    const next = this.#next;
    if (next) {
      next.begin ??= now;
      const isFirst = !this.#now.picture;
      const progress = isFirst || speed <= 0 ? 1 : Math.min(1, (now - next.begin) / speed);
      drawBetween(this.texture, this.#now, next.texture, transition, progress);
      if (progress === 1) {
        this.#now.free();
        this.#now = next.texture;
        this.#next = undefined;
        this.#since = now;
      }
    } else if (isAutomatic && !this.#isPaused && now - this.#since >= slideTime) this.#turn(1);
    if (now - this.#told < 500 || files.length === 0) return;
    this.#told = now;
    this.#tell.event(NativeCallbackType.INPUT_MEDIA_POS, {
      pos: Math.round(Math.max(0, Math.min(slideTime, now - this.#since))),
      duration: slideTime,
      index: this.#index,
      total: files.length,
    });
  }

  #turn(by: number): void {
    const { files, loops } = this.#plan;
    const index = this.#index + by;
    if (files[index] !== undefined) this.#goTo(index);
    else if (loops) this.#goTo((index + files.length) % files.length);
    else if (this.#since !== Infinity) {
      this.#since = Infinity;
      this.#state(MediaStateEvent.MediaEnd, MediaPlayState.ENDED);
    }
  }

  #state(method: MediaStateEvent, media: MediaPlayState): void {
    this.#tell.facts({ media });
    this.#tell.event(NativeCallbackType.INPUT_MEDIA, { method });
  }

  control(action: MediaAction): void {
    if (action === "next") this.#turn(1);
    else if (action === "previous") this.#turn(-1);
    else if (action === "restart") this.#goTo(0);
    if (action === "pause" || action === "stop") {
      this.#isPaused = true;
      this.#state(MediaStateEvent.MediaPause, MediaPlayState.PAUSED);
    } else if (action !== "seek") {
      this.#isPaused = false;
      this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING);
    }
  }

  close(): void {
    this.#loading.abort();
    this.texture.free();
    this.#now.free();
    this.#next?.texture.free();
  }
}

function planOf(settings: Settings): Plan {
  return {
    files: filesIn(settings["files"]),
    isAutomatic: settings["slide_mode"] !== AdjustMode.MODE_MANUAL,
    transition: textSetting(settings["transition"]),
    slideTime: Math.max(50, numberOf(settings["slide_time"], 8000)),
    speed: numberOf(settings["transition_speed"], 700),
    loops: settings["loop"] === undefined || isOn(settings["loop"]),
  };
}

async function sizeOf(file: string, signal: AbortSignal): Promise<Size> {
  const texture = new Texture();
  try {
    (await loadPicture(file, texture, signal))?.close();
    return { width: texture.width, height: texture.height };
  } catch (error) {
    if (!signal.aborted) console.warn("[engine] slide", file, error);
    return { width: 0, height: 0 };
  } finally {
    texture.free();
  }
}
