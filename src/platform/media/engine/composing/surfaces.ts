import type { Wish } from "#platform/media/broker/wish.ts";
import { bytes, planesOf } from "#platform/media/engine/pixels/picture.ts";
import { pictureIn } from "#platform/media/engine/pixels/pictureIn.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";
import { sentSize, type Size } from "#platform/media/programme/placement.ts";
import type { FromSurface, ToSurface } from "#platform/media/protocol.ts";

/** A page's rectangle with a live picture. Its page asks for each one, so a busy page gets fewer. */
export class Surface {
  readonly wish: Wish;
  readonly #port: MessagePort;
  #size: Size = { width: 0, height: 0 };
  #asked = 0;
  /** What was sent last: a picture that stands still is not sent again. */
  #sent: { texture: Texture; version: number } | undefined;

  constructor(wish: Wish, port: MessagePort) {
    this.wish = wish;
    this.#port = port;
    port.addEventListener("message", ({ data }: MessageEvent<FromSurface>) => {
      if (data === "next") this.#asked++;
      else {
        this.#size = data;
        this.#sent = undefined;
      }
    });
    port.start();
  }

  get isWaiting(): boolean {
    return this.#asked > 0 && this.#size.width > 0 && this.#size.height > 0;
  }

  show(texture: Texture, time: number): void {
    const { version } = texture;
    if (texture.width === 0 || texture.height === 0) return; // nothing has been composed yet
    if (this.#sent?.texture === texture && this.#sent.version === version) return;
    this.#sent = { texture, version };
    this.#asked--;
    const { width, height } = sentSize(texture, this.#size);
    const picture = packed(texture, width, height);
    if (!picture) return;
    const message: ToSurface = { width, height, time, picture };
    this.#port.postMessage(message, [picture]);
  }

  close(): void {
    this.#port.close();
  }
}

/** The planes one after the other, without what pads their rows. */
function packed(texture: Texture, width: number, height: number): ArrayBuffer | undefined {
  const source = pictureIn(texture, width, height);
  if (!source) return undefined;
  const result = new Uint8Array(width * height * 1.5);
  let at = 0;
  for (const [pointer, stride, columns, rows] of planesOf(source)) {
    if (stride === columns) result.set(bytes.subarray(pointer, pointer + columns * rows), at);
    else
      for (let row = 0; row < rows; row++)
        result.set(
          bytes.subarray(pointer + row * stride, pointer + row * stride + columns),
          at + row * columns,
        );
    at += columns * rows;
  }
  return result.buffer;
}
