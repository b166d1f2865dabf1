import { type Colours, copyFrame } from "#platform/media/engine/pixels/frames.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

/** The frames of a camera, a video or a captured window; only those that are seen are copied. */
export class Feed {
  readonly texture = new Texture();
  #rate = 0;
  #arrived = 0;
  #second = performance.now();
  readonly #reader: ReadableStreamDefaultReader<VideoFrame>;
  #newest: VideoFrame | undefined;

  readonly #colours: Colours;

  constructor(frames: ReadableStream<VideoFrame>, colours: Colours) {
    this.#colours = colours;
    this.#reader = frames.getReader();
    void this.#read();
  }

  async #read(): Promise<void> {
    for (;;) {
      // a frame that is not closed is missing in the camera's small store
      const { value, done } = await this.#reader.read();
      if (done) return;
      this.#newest?.close();
      this.#newest = value;
      this.#count();
      if (this.texture.width === 0) this.texture.touch(value.displayWidth, value.displayHeight);
    }
  }

  #count(): void {
    this.#arrived++;
    const now = performance.now();
    if (now - this.#second < 1000) return;
    this.#rate = Math.round((this.#arrived * 1000) / (now - this.#second));
    this.#arrived = 0;
    this.#second = now;
  }

  /** Frames that came in the last whole second. */
  get rate(): number {
    return performance.now() - this.#second < 2000 ? this.#rate : 0;
  }

  /** Puts the newest frame into the texture. */
  async refresh(): Promise<void> {
    const frame = this.#newest;
    if (!frame) return;
    this.#newest = undefined;
    try {
      await copyFrame(frame, this.texture, this.#colours);
    } finally {
      frame.close();
    }
  }

  close(): void {
    this.#reader.cancel().catch((error: unknown) => console.warn("[engine] feed", error));
    this.#newest?.close();
    this.#newest = undefined;
    this.texture.free();
  }
}
