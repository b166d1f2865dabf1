import type { SourceSettingValues } from "#common/sourceSettings.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { drawBetween, fitInto } from "#platform/media/engine/sources/slideDrawing.ts";
import { numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/** The change from a carousel's film to the next, which runs already. */
export class FilmTurn {
  readonly texture = new Texture();
  readonly #old: Texture;
  readonly #transition: string;
  readonly #duration: number;
  readonly #begin: number;

  /** Nothing where the pictures just follow each other. `last`: the old film's last picture. */
  static between(last: Texture, settings: SourceSettingValues, now: number): FilmTurn | undefined {
    const duration = numberOf(settings["transition_speed"], 0);
    return duration > 0 && last.picture ? new FilmTurn(last, settings, duration, now) : undefined;
  }

  private constructor(last: Texture, settings: SourceSettingValues, duration: number, now: number) {
    this.#old = fitInto({ width: last.columns, height: last.rows }, last); // its film closes now
    this.#transition = textSetting(settings["transition"]);
    this.#duration = duration;
    this.#begin = now;
  }

  /** False when it is over. */
  advance(next: Texture, now: number): boolean {
    const progress = (now - this.#begin) / this.#duration;
    if (progress >= 1 || !next.picture) return false;
    const box = { width: next.columns, height: next.rows };
    const [from, to] = [fitInto(box, this.#old), fitInto(box, next)];
    drawBetween(this.texture, from, to, this.#transition, progress);
    this.texture.touch(next.width, next.height);
    from.free();
    to.free();
    return true;
  }

  free(): void {
    this.#old.free();
    this.texture.free();
  }
}
