/*
 * Blends an outgoing scene with the incoming one over a set time. The clock starts at the first
 * call of isOver, so isOver has to come before mix; mix then weighs both pictures into one texture
 * that is kept from call to call.
 */
import { blitter } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { outputScene, type Programme, type Scene } from "#platform/media/programme/programme.ts";

/** One scene fading into the next; both go on moving meanwhile. */
export class Transition {
  readonly from: Scene | undefined;
  readonly sources: Programme["sources"];
  readonly #duration: number;
  readonly #mixed = new Texture();
  #begin: number | undefined;

  constructor(before: Programme, duration: number) {
    this.from = outputScene(before);
    this.sources = before.sources;
    this.#duration = duration;
  }

  isOver(time: number): boolean {
    return time - (this.#begin ??= time) >= this.#duration;
  }

  mix(compose: (scene: Scene | undefined) => Texture, next: Texture, time: number): Texture {
    const [old, now] = [compose(this.from).picture, next.picture];
    if (!old || !now) return next;
    // With a duration of 300 and 100 gone by, the level is 85 of 255. It is not bounded here: past
    // the duration it would go above 255.
    const level = Math.round((255 * (time - (this.#begin ?? time))) / this.#duration);
    const mixed = this.#mixed.prepare(now.width, now.height);
    blitter.mix(old.y, now.y, level, mixed.y, now.size);
    this.#mixed.touch(now.width, now.height);
    return this.#mixed;
  }

  free(): void {
    this.#mixed.free();
  }
}
