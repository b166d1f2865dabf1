import { ImageCallbackEvent, ImageLoadFailReason } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Show, Teller } from "#platform/media/engine/composing/show.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import {
  type Animation,
  loadPicture,
  PictureError,
} from "#platform/media/engine/sources/loadPicture.ts";
import { addressIn } from "#platform/media/programme/settingValues.ts";

/** A picture from a file or the web, standing or moving. The old one stays until the new one is there. */
export class ImageShow implements Show {
  readonly texture = new Texture();
  #loading: AbortController | undefined;
  #animation: Animation | undefined;
  #frame = 0;
  #due = Infinity;
  /** Until the frame that is on its way into the texture has come. */
  #drawing: Promise<void> = Promise.resolve();

  readonly #tell: Teller;

  constructor(tell: Teller) {
    this.#tell = tell;
  }

  update(settings: SourceSettingValues): void {
    this.#loading?.abort();
    this.#loading = undefined;
    const address = addressIn(settings);
    if (address === "") this.#clear();
    else void this.#load(address, (this.#loading = new AbortController()).signal);
  }

  async #load(address: string, signal: AbortSignal): Promise<void> {
    // the new picture is made beside the old one, so that nothing flickers
    const next = new Texture();
    try {
      const animation = await loadPicture(address, next, signal);
      if (!signal.aborted) await this.#endAnimation();
      if (signal.aborted) {
        animation?.close();
        return;
      }
      this.#animation = animation;
      this.#frame = 0;
      this.#due = animation ? 0 : Infinity;
      this.texture.take(next);
      this.#tell.facts({ width: this.texture.width, height: this.texture.height });
      this.#tell.event(NativeCallbackType.INPUT_IMAGE, {
        method: ImageCallbackEvent.SourceStartRendering,
      });
    } catch (error) {
      if (signal.aborted) return;
      const reason = error instanceof PictureError ? error.reason : ImageLoadFailReason.Unknown;
      console.warn(`[engine] picture ${address} not loaded`, error);
      this.#clear();
      this.#tell.event(NativeCallbackType.INPUT_IMAGE, {
        method: ImageCallbackEvent.SourceLoadFailed,
        params: reason,
      });
    } finally {
      next.free();
    }
  }

  advance(now: number): void {
    const animation = this.#animation;
    if (!animation || now < this.#due) return;
    this.#due = Infinity; // until the frame is decoded
    const played = Math.floor(this.#frame / animation.frameCount);
    if (played >= animation.plays) return;
    this.#drawing = animation.show(this.#frame++ % animation.frameCount, this.texture).then(
      (duration) => {
        if (animation === this.#animation) this.#due = now + duration;
      },
      (error: unknown) => console.warn("[engine] animation stopped", error),
    );
  }

  /** Completes when none of its frames can come over what follows it. */
  #endAnimation(): Promise<void> {
    this.#animation?.close();
    this.#animation = undefined;
    return this.#drawing;
  }

  #clear(): void {
    void this.#endAnimation().then(() => {
      this.texture.free();
      this.texture.touch(0, 0);
    });
  }

  close(): void {
    this.#loading?.abort();
    this.#clear();
  }
}
