import { colourLooks, recoloured } from "#common/colourLooks.ts";
import type { CLUT_FILTER } from "#common/filters.ts";
import { allRead, type HostValues } from "#common/filterSettings.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { readColourCube } from "#platform/media/engine/filters/colourCube.ts";
import type { Effect } from "#platform/media/engine/filters/effect.ts";
import { type Rgb, toRgb, toYuv, type Yuv } from "#platform/media/engine/filters/yuv.ts";
import {
  blitter,
  bytes,
  type Picture,
  release,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/** Steps of Y, U and V in the blitter's table, and its bytes for one of them. */
const STEPS = 64;
const ENTRY = 8;

/** By its number from 1; nothing for none. */
function colourOf(look: number): ((colour: Rgb) => Rgb) | undefined {
  const chosen = colourLooks[look - 1];
  return chosen && ((colour) => recoloured(colour, chosen));
}

/** New colours by a table: a picture that the host chose, or one of the looks that are built in. */
export class ColourTable implements Effect {
  readonly #hasSwitch: boolean;
  readonly #onChange: () => void;
  #amount = 0;
  /** The file or look that the table was made from. */
  #made = "";
  #table = 0;

  /** `hasSwitch`: it has a setting of its own for on and off. */
  constructor(onChange: () => void, hasSwitch: boolean) {
    this.#onChange = onChange;
    this.#hasSwitch = hasSwitch;
  }

  get isIdle(): boolean {
    return this.#table === 0 || this.#amount === 0;
  }

  update(settings: HostValues<typeof CLUT_FILTER>): void {
    const { is_open_clut, clut_amount, image_path, clut_id, ...rest } = settings;
    allRead(rest);
    const isOpen = !this.#hasSwitch || isOn(is_open_clut);
    this.#amount = isOpen ? Math.round(256 * clamp(numberOf(clut_amount, 1), 0, 1)) : 0;
    if (this.#amount === 0) return;
    const path = textSetting(image_path);
    const look = this.#hasSwitch ? numberOf(clut_id, 0) : 0;
    const wanted = path || String(look);
    if (wanted === this.#made) return;
    this.#made = wanted;
    const colours = path ? readColourCube(path) : Promise.resolve(colourOf(look));
    colours.then(
      (newColour) => {
        if (wanted !== this.#made) return;
        this.#fill(newColour);
        this.#onChange();
      },
      (error: unknown) => {
        console.warn("[engine] colour table", path, error);
        if (wanted !== this.#made) return;
        this.#made = ""; // the file may come later
        this.#fill(undefined);
        this.#onChange();
      },
    );
  }

  #fill(newColour: ((colour: Rgb) => Rgb) | undefined): void {
    this.#free();
    if (!newColour) return;
    this.#table = reserve(STEPS ** 3 * ENTRY);
    const entries = new Int16Array(bytes.buffer, this.#table, STEPS ** 3 * 4);
    let at = 0;
    for (let u = 0; u < STEPS; u++)
      for (let v = 0; v < STEPS; v++)
        for (let y = 0; y < STEPS; y++, at += 4) {
          const old: Yuv = [4 * y, 4 * u + 2, 4 * v + 2];
          const [red, green, blue] = toRgb(old);
          const colour = newColour([clamp(red, 0, 1), clamp(green, 0, 1), clamp(blue, 0, 1)]);
          const next = toYuv(colour);
          // colours that do not exist are left as the nearest one that does
          const real = toYuv([clamp(red, 0, 1), clamp(green, 0, 1), clamp(blue, 0, 1)]);
          entries[at] = Math.round(next[0] - real[0]);
          entries[at + 1] = Math.round(next[1] - real[1]);
          entries[at + 2] = Math.round(next[2] - real[2]);
        }
  }

  apply({ y, stride, u, v, halfStride, width, height }: Picture): void {
    const [w, h] = [width / 2, height / 2];
    blitter.recolour(y, stride, u, v, halfStride, w, h, this.#table, this.#amount);
  }

  close(): void {
    this.#made = ""; // a file that is still on its way comes too late
    this.#free();
  }

  #free(): void {
    if (this.#table) release(this.#table);
    this.#table = 0;
  }
}
