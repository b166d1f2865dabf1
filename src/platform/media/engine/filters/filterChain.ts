import { SourceType } from "#common/sources.ts";
import { Brightness } from "#platform/media/engine/filters/brightness.ts";
import { Deinterlacing } from "#platform/media/engine/filters/deinterlacing.ts";
import type { Effect, Matte } from "#platform/media/engine/filters/effect.ts";
import { effects } from "#platform/media/engine/filters/effects.ts";
import { PersonView } from "#platform/media/engine/filters/person/personView.ts";
import {
  blitter,
  bytes,
  type Picture,
  release,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import type { Filter, Source, Uuid } from "#platform/media/programme/programme.ts";

/** A face that has been found gets its looks softly, within so many pictures. */
const DRESSED_AFTER = 5;

/** A source's filters, one after the other. */
export class FilterChain {
  readonly #person = new PersonView();
  readonly #cut = new Texture();
  readonly #matte = new PictureMatte();
  readonly #deinterlacing = new Deinterlacing();
  readonly #brightness = new Brightness();
  #result = this.#cut;
  #steps = new Map<Uuid, { filter: Filter; effect: Effect | undefined }>();
  #done: { input: Texture; version: number } | undefined;
  /** A camera is shown once its filters have found who is before it: nobody sees a bare face meanwhile. */
  isReady: boolean;
  readonly #patience: number;
  #since = 0;
  #dressed = 0;

  /** `patience`: milliseconds from the first picture on, after which it is shown all the same. */
  constructor(patience = 0) {
    this.isReady = patience === 0;
    this.#patience = patience;
  }

  /** What is set for the source itself; only a camera has a brightness. */
  setSource(source: Source): void {
    this.#deinterlacing.set(source);
    this.#brightness.update(source.type === SourceType.CAMERA ? source.settings : {});
    this.#done = undefined;
  }

  update(filters: readonly Filter[]): void {
    const old = this.#steps;
    this.#steps = new Map();
    for (const filter of filters) {
      const before = old.get(filter.uuid);
      old.delete(filter.uuid);
      const effect = before
        ? before.effect
        : effects[filter.type]?.(() => (this.#done = undefined));
      const { settings, meanwhile } = filter;
      if (before?.filter.settings !== settings || before.filter.meanwhile !== meanwhile)
        effect?.update({ ...settings, ...meanwhile?.settings });
      this.#steps.set(filter.uuid, { filter, effect });
    }
    for (const { effect } of old.values()) effect?.close?.();
    this.#done = undefined;
  }

  /** The filtered picture; the input itself while no filter changes anything. */
  run(input: Texture): Texture {
    const own = [this.#deinterlacing, this.#brightness].filter((effect) => !effect.isIdle);
    const chosen = [...this.#steps.values()].flatMap(({ filter, effect }) =>
      filter.visible && effect && !effect.isIdle ? [effect] : [],
    );
    const steps: readonly Effect[] = [...own, ...chosen];
    const source = input.picture;
    if (source && steps.every(({ wishes }) => !wishes?.face)) this.isReady = true;
    if (steps.length === 0 || !source) return input;
    if (this.#done?.input === input && this.#done.version === input.version) return this.#result;

    const { texture, work, people } = this.#person.begin(
      input,
      source,
      steps.flatMap(({ wishes }) => wishes ?? []),
    );
    if (!this.isReady) this.#wait(people.faces.length > 0);
    this.#matte.begin(work);
    for (const effect of steps) effect.apply(work, this.#matte, people);
    this.#result = this.#matte.isUsed ? this.#cut : texture;
    if (this.#matte.isUsed)
      cutOut(work, this.#matte.planes(), this.#cut.prepare(input.columns, input.rows, true));
    this.#result.touch(input.width, input.height);
    this.#done = { input, version: input.version };
    return this.#result;
  }

  #wait(isSomebodyThere: boolean): void {
    this.#since ||= performance.now();
    if (isSomebodyThere) this.#dressed++;
    this.isReady =
      this.#dressed > DRESSED_AFTER ||
      !this.#person.isSearching ||
      performance.now() - this.#since > this.#patience;
  }

  close(): void {
    this.update([]);
    this.#deinterlacing.close();
    this.#person.close();
    this.#cut.free();
    this.#matte.free();
  }
}

/** The picture with the matte's transparency added to its own. */
function cutOut(
  picture: Picture,
  { full, half }: { full: number; half: number },
  into: Picture,
): void {
  const [large, small] = [into.stride * into.height, (into.halfStride * into.height) / 2];
  bytes.copyWithin(into.y, picture.y, picture.y + picture.size);
  if (!picture.alpha) bytes.fill(255, into.alpha, into.alpha + large + small);
  for (const plane of [into.y, into.alpha]) blitter.multiply(plane, full, large);
  for (const plane of [into.u, into.v, into.halfAlpha]) blitter.multiply(plane, half, small);
}

/** Its planes are made for the first picture from which something is taken away, and used again. */
class PictureMatte implements Matte {
  isUsed = false;
  #picture: Picture | undefined;
  #at = 0;
  #size = 0;

  begin(picture: Picture): void {
    this.#picture = picture;
    this.isUsed = false;
  }

  planes(): { full: number; half: number } {
    if (!this.#picture) throw new Error("no picture is being filtered");
    const { stride, halfStride, height } = this.#picture;
    const large = stride * height;
    const size = large + (halfStride * height) / 2;
    if (!this.isUsed) {
      if (size !== this.#size) {
        this.free();
        this.#at = reserve(size);
        this.#size = size;
      }
      bytes.fill(255, this.#at, this.#at + size);
      this.isUsed = true;
    }
    return { full: this.#at, half: this.#at + large };
  }

  free(): void {
    if (this.#size) release(this.#at);
    this.#size = 0;
  }
}
