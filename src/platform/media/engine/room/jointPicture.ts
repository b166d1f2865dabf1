import type { Contents } from "#platform/media/engine/composing/contents.ts";
import { drawScaled, upright } from "#platform/media/engine/pixels/drawing.ts";
import { bytes, type Picture, planesOf } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { cropFor, jointLayout } from "#platform/media/engine/room/jointLayout.ts";
import { OwnPicture } from "#platform/media/engine/room/ownPicture.ts";

/** The ground behind the pictures follows the host's own this often, in milliseconds. */
const NEW_GROUND = 1000;
/** How bright and colourful it is beside what it is made of. */
const DIM = 0.35;
/** Black, by the planes. */
const greys = [16, 128, 128];

/** While there are guests: what goes to them, and what the viewers see of host and guests together. */
export class JointPicture {
  readonly #contents: Contents;
  readonly #texture = new Texture();
  readonly #ground = new Texture();
  #own: OwnPicture | undefined;
  #guests: readonly string[] = [];
  #groundUntil = 0;

  constructor(contents: Contents) {
    this.#contents = contents;
  }

  sendOwn(to: WritableStream<VideoFrame> | undefined): void {
    this.#own?.close();
    this.#own = to && new OwnPicture(to);
  }

  /** By their feeds, from the top. */
  showGuests(feeds: readonly string[]): void {
    this.#guests = feeds;
    this.#groundUntil = 0;
    if (feeds.length > 0) return;
    this.#texture.free();
    this.#ground.free();
  }

  /** `withGuests`: there are viewers, and they may see them. */
  async mix(own: Texture, time: number, withGuests: boolean): Promise<Texture> {
    this.#own?.send(own, time, this.#guests.length > 1);
    if (this.#guests.length === 0 || !withGuests || !own.picture) return own;
    const guests = this.#guests;
    const pictures = await Promise.all(guests.map((feed) => this.#contents.pictureOf(feed)));
    const { width, height } = own;
    const layout = jointLayout(own, guests.length);
    const picture = this.#texture.prepare(width, height);
    if (time >= this.#groundUntil) {
      this.#drawGround(picture, own);
      this.#groundUntil = time + NEW_GROUND;
    }
    const small = own.reduced(width >= 2 * layout.own.width ? 1 : 0) ?? own.picture;
    const whole = { x: 0, y: 0, width: small.width, height: small.height };
    drawScaled(picture, small, upright(whole, layout.own));
    for (const [index, box] of layout.guests.entries()) {
      const guest = pictures[index];
      if (guest) drawScaled(picture, guest, upright(cropFor(guest, box), box));
    }
    this.#texture.touch(width, height);
    return this.#texture;
  }

  /** The host's own picture, dark and so soft that nothing in it can be made out. */
  #drawGround(picture: Picture, own: Texture): void {
    const soft = own.reduced(6);
    if (!soft) return;
    const dark = this.#ground.prepare(soft.width, soft.height);
    const all = { x: 0, y: 0, width: soft.width, height: soft.height };
    drawScaled(dark, soft, upright(all, all));
    for (const [plane, [pointer, stride, columns, rows]] of planesOf(dark).entries())
      for (let row = 0; row < rows; row++)
        for (let at = pointer + row * stride; at < pointer + row * stride + columns; at++)
          bytes[at] = greys[plane]! + (bytes[at]! - greys[plane]!) * DIM;
    drawScaled(picture, dark, upright(all, { x: 0, y: 0, width: own.width, height: own.height }));
  }
}
