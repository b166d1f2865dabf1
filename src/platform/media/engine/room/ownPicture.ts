import { drawScaled, upright } from "#platform/media/engine/pixels/drawing.ts";
import { broadcastColours } from "#platform/media/engine/pixels/frames.ts";
import { bytesOf, layoutOf } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { cropFor } from "#platform/media/engine/room/jointLayout.ts";
import type { Size } from "#platform/media/programme/placement.ts";

/** The longer side for one guest, both sides for several: they show it small. */
const LONG = 640;
const SQUARE = 256;
const SQUARES_A_SECOND = 15;

/** What the other hosts see of this one: his composed picture, small and without them. */
export class OwnPicture {
  readonly #writer: WritableStreamDefaultWriter<VideoFrame>;
  readonly #small = new Texture();
  #due = 0;

  constructor(to: WritableStream<VideoFrame>) {
    this.#writer = to.getWriter();
  }

  send(own: Texture, time: number, isSquare: boolean): void {
    if (isSquare) {
      if (time < this.#due) return;
      this.#due = Math.max(this.#due + 1000 / SQUARES_A_SECOND, time);
    }
    const size = isSquare ? { width: SQUARE, height: SQUARE } : smaller(own);
    const half = own.reduced(own.width >= 2 * size.width ? 1 : 0);
    if (!half) return;
    const picture = this.#small.prepare(size.width, size.height);
    drawScaled(picture, half, upright(cropFor(half, size), { x: 0, y: 0, ...size }));
    // Chromium keeps used frames of one size only: a second size in turn would throw them away each time
    const data = bytesOf(picture).slice();
    const wish: VideoFrameBufferInit & { transfer: ArrayBuffer[] } = {
      transfer: [data.buffer], // TypeScript's library lacks it
      format: "I420",
      codedWidth: size.width,
      codedHeight: size.height,
      layout: layoutOf(picture),
      timestamp: Math.round(time * 1000),
      colorSpace: broadcastColours,
    };
    const frame = new VideoFrame(data, wish);
    this.#writer.write(frame).catch(() => frame.close());
  }

  close(): void {
    this.#writer.close().catch(() => {}); // its track has been stopped
    this.#small.free();
  }
}

function smaller({ width, height }: Size): Size {
  const factor = Math.min(1, LONG / Math.max(width, height));
  const even = (value: number) => 2 * Math.round((value * factor) / 2);
  return { width: even(width), height: even(height) };
}
