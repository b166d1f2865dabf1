/*
 * Loads a cover's two pictures and scales the fitting one to each size asked for. A request with
 * other addresses than before frees everything and begins loading anew. Results are kept by size
 * and drawn again only when the loaded picture's version differs from the one they were drawn
 * with, so black gives way to the picture on a request after it has loaded.
 */
import { drawScaled, upright } from "#platform/media/engine/pixels/drawing.ts";
import { clear } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { loadPicture } from "#platform/media/engine/sources/loadPicture.ts";
import type { Size } from "#platform/media/programme/placement.ts";
import type { Cover } from "#platform/media/programme/programme.ts";

/** The picture that leaves the machine in the programme's place, in each size that a stream has; black until it is loaded. */
export class CoverPicture {
  #addresses = "";
  readonly #loaded = new Map<string, Texture>();
  /** By their sizes. */
  readonly #drawn = new Map<string, { texture: Texture; version: number }>();

  /** Nothing while the programme itself is to be seen. */
  in(size: Size, cover: Cover | undefined): Texture | undefined {
    const addresses = cover ? `${cover.upright} ${cover.wide}` : "";
    if (addresses !== this.#addresses) this.#begin(cover, addresses);
    if (!cover) return undefined;
    const { width, height } = size;
    // A square size takes the upright picture.
    const loaded = this.#loaded.get(width > height ? cover.wide : cover.upright);
    const key = `${width} ${height}`;
    let drawn = this.#drawn.get(key);
    // Counts as 0 while nothing is loaded, so the black picture is drawn once and then handed out
    // again.
    const version = loaded?.version ?? 0;
    if (drawn?.version === version) return drawn.texture;
    drawn = { texture: drawn?.texture ?? new Texture(), version };
    this.#drawn.set(key, drawn);
    const target = drawn.texture.prepare(width, height);
    // One halving is used if enough columns remain: for a width of 1920, a picture with 4000
    // columns is halved, one with 3000 is not.
    const small = loaded?.reduced(loaded.columns >= 2 * width ? 1 : 0);
    if (small)
      drawScaled(
        target,
        small,
        upright(
          { x: 0, y: 0, width: small.width, height: small.height },
          { x: 0, y: 0, width, height },
        ),
      );
    else clear(target);
    drawn.texture.touch(width, height);
    return drawn.texture;
  }

  #begin(cover: Cover | undefined, addresses: string): void {
    for (const { texture } of this.#drawn.values()) texture.free();
    for (const texture of this.#loaded.values()) texture.free();
    this.#drawn.clear();
    this.#loaded.clear();
    this.#addresses = addresses;
    if (!cover) return;
    // The set makes a cover with the same address for both shapes load just once.
    for (const address of new Set([cover.upright, cover.wide])) {
      const texture = new Texture();
      loadPicture(address, texture, new AbortController().signal).then(
        () => {
          // Loading is not broken off when the cover changes, so a picture that arrives late is
          // freed instead of joining the new cover's.
          if (addresses === this.#addresses) this.#loaded.set(address, texture);
          else texture.free();
        },
        (error: unknown) => console.warn("[engine] viewers see plain black", error),
      );
    }
  }
}
