import { AdjustMode, MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Show, Teller } from "#platform/media/engine/composing/show.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { loadPicture } from "#platform/media/engine/sources/loadPicture.ts";
import { placeFurther, placeOfSame } from "#platform/media/engine/sources/places.ts";
import { drawBetween, fitInto } from "#platform/media/engine/sources/slideDrawing.ts";
import type { Size } from "#platform/media/programme/placement.ts";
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

/** So many pictures are decoded at once: sixty from a telephone would fill the machine's memory. */
const TOGETHER = 4;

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
  /** The last one has had its time, and none follows. */
  #isOver = false;
  #told = 0;
  #now = new Texture();
  /** The picture that comes in, from the moment it is loaded. */
  #next: { texture: Texture; begin: number | undefined } | undefined;
  /** Viewers have seen one of them already. */
  #left: LeftOff | undefined;

  constructor(tell: Teller, left?: LeftOff) {
    this.#tell = tell;
    this.#left = left;
    this.#isPaused = left?.media === MediaPlayState.PAUSED;
  }

  update(settings: SourceSettingValues): void {
    const before = this.#plan;
    this.#plan = planOf(settings);
    if (this.#plan.files.join("\n") === before.files.join("\n")) {
      const goesOn = this.#isOver && !this.#isPaused && this.#further(1) !== undefined;
      if (goesOn) this.control("next"); // it may begin anew now
      return;
    }
    this.#loading.abort();
    this.#loading = new AbortController();
    const { files } = this.#plan;
    const found = this.#isOver ? undefined : placeOfSame(files, before.files, this.#index);
    // copies in the frame's own size take the places of their pictures
    const same =
      found ??
      this.#left?.place?.index ??
      (files.length === before.files.length ? this.#index : undefined);
    this.#left = undefined;
    this.#index = same ?? 0;
    this.#since = Infinity; // until all sizes are known
    void this.#begin(files, this.#loading.signal, same !== undefined);
  }

  /** `isSeen`: viewers see that slide already, and it stays. */
  async #begin(files: readonly string[], signal: AbortSignal, isSeen: boolean): Promise<void> {
    const sizes: Size[] = [];
    for (let at = 0; at < files.length && !signal.aborted; at += TOGETHER) {
      const some = files.slice(at, at + TOGETHER);
      sizes.push(...(await Promise.all(some.map((file) => sizeOf(file, signal)))));
    }
    if (signal.aborted) return;
    this.#box = {
      width: Math.max(0, ...sizes.map(({ width }) => width)),
      height: Math.max(0, ...sizes.map(({ height }) => height)),
    };
    this.#next?.texture.free();
    this.#next = undefined;
    if (this.#box.width === 0) {
      this.#now.free();
      this.texture.free();
      this.texture.touch(0, 0);
      return;
    }
    // the next one can only take the place of a picture of its own size
    const old = this.#now;
    if (old.picture) this.#now = fitInto(this.#box, old);
    old.free();
    if (!this.#isPaused) this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING);
    this.#goTo(this.#index, isSeen);
  }

  #goTo(index: number, isAtOnce = false): void {
    const { files } = this.#plan;
    const file = files[index];
    if (file === undefined || this.#box.width === 0) return;
    this.#index = index;
    this.#isOver = false;
    this.#since = Infinity; // until it is there
    this.#told = -Infinity; // the program may die before the next look at the clock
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
            const begin = isAtOnce ? -Infinity : undefined;
            this.#next = { texture: fitInto(this.#box, loaded), begin };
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
    } else if (isAutomatic && !this.#isPaused && now - this.#since >= slideTime) this.#follow();
    if (now - this.#told < 500 || files.length === 0) return;
    this.#told = now;
    this.#tell.event(NativeCallbackType.INPUT_MEDIA_POS, {
      pos: Math.round(Math.max(0, Math.min(slideTime, now - this.#since))),
      duration: slideTime,
      index: this.#index,
      total: files.length,
    });
  }

  #further(by: number): number | undefined {
    return placeFurther(this.#plan.files, this.#index, by, this.#plan.loops);
  }

  #follow(): void {
    const next = this.#further(1);
    if (next !== undefined) {
      this.#goTo(next);
      return;
    }
    this.#since = Infinity;
    this.#isOver = true;
    this.#state(MediaStateEvent.MediaEnd, MediaPlayState.ENDED);
  }

  #state(method: MediaStateEvent, media: MediaPlayState): void {
    this.#tell.facts({ media });
    this.#tell.event(NativeCallbackType.INPUT_MEDIA, { method });
  }

  control(action: MediaAction): void {
    if (action === "seek") return;
    if (action === "pause" || action === "stop") {
      this.#isPaused = true;
      this.#state(MediaStateEvent.MediaPause, MediaPlayState.PAUSED);
      return;
    }
    const by = { next: 1, previous: -1 }[action as string];
    const isAnew = action === "restart" || this.#isOver;
    const place = by === undefined ? 0 : this.#further(by);
    if (place === undefined) return; // the last one stays
    if (by !== undefined || isAnew) this.#goTo(place);
    this.#isPaused = false;
    this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING);
  }

  close(): void {
    this.#loading.abort();
    this.texture.free();
    this.#now.free();
    this.#next?.texture.free();
  }
}

function planOf(settings: SourceSettingValues): Plan {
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
