import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Show } from "#platform/media/engine/composing/show.ts";
import { copyPixels } from "#platform/media/engine/pixels/frames.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { numberOf } from "#platform/media/programme/settingValues.ts";

/** A plain area; its colour is packed with red in the low byte. */
export class ColourShow implements Show {
  readonly texture = new Texture();

  update(settings: SourceSettingValues): void {
    const colour = numberOf(settings["color"], 0xffffff);
    const pixels = new ImageData(2, 2); // scaled like any picture
    new Uint32Array(pixels.data.buffer).fill((colour & 0xffffff) | 0xff000000);
    copyPixels(pixels, this.texture);
    this.texture.touch(numberOf(settings["width"], 400), numberOf(settings["height"], 400));
  }

  close(): void {
    this.texture.free();
  }
}
