/** Rows of the result from top to bottom, and what part of the picture's height each shows. */
export type StretchInfo = readonly { readonly y: number; readonly from: number }[];

const broadcastColours: VideoColorSpaceInit = {
  primaries: "bt709",
  transfer: "bt709",
  matrix: "bt709",
  fullRange: false,
};

/** Draws pictures stretched between rows; in height they fill the canvas, in width they keep their shape. */
export class StretchRenderer {
  readonly #canvas: HTMLCanvasElement;
  readonly #context: CanvasRenderingContext2D | null;
  /** The newest picture in the screen's colours: the strips are cut out of it. */
  readonly #picture = new OffscreenCanvas(1, 1);
  readonly #pictureContext = this.#picture.getContext("2d", { alpha: false });
  #info: StretchInfo = [];
  /** How high the canvas would be without any stretch, as a part of what it is. */
  #unstretched = 1;

  constructor(canvas: HTMLCanvasElement) {
    this.#canvas = canvas;
    this.#context = canvas.getContext("2d", { alpha: false });
  }

  /** Whether it can draw at all. */
  compile(): boolean {
    return this.#context !== null && this.#pictureContext !== null;
  }

  /** `height`: of the unstretched picture, in the rows' own measure. */
  setStretchInfo(info: StretchInfo, height: number): void {
    this.#info = info;
    this.#unstretched = height / (info.at(-1)?.y ?? height);
    this.#draw();
  }

  /** A picture in I420. */
  renderYUV(width: number, height: number, buffer: Uint8Array): void {
    const frame = new VideoFrame(buffer, {
      format: "I420",
      codedWidth: width,
      codedHeight: height,
      timestamp: 0,
      colorSpace: broadcastColours,
    });
    if (this.#picture.width !== width) this.#picture.width = width;
    if (this.#picture.height !== height) this.#picture.height = height;
    this.#pictureContext?.drawImage(frame, 0, 0);
    frame.close();
    this.#draw();
  }

  #draw(): void {
    const { width, height } = this.#picture;
    const { width: room, height: high } = this.#canvas;
    const total = this.#info.at(-1)?.y ?? 1;
    const wide = Math.min(room, Math.round((high * this.#unstretched * width) / height));
    const left = Math.round((room - wide) / 2);
    for (const [i, { y, from }] of this.#info.entries()) {
      const next = this.#info[i + 1];
      if (!next || next.y <= y || next.from <= from) continue;
      const top = Math.round((y / total) * high);
      const bottom = Math.round((next.y / total) * high);
      const strip = [0, from * height, width, (next.from - from) * height] as const;
      this.#context?.drawImage(this.#picture, ...strip, left, top, wide, bottom - top);
    }
  }

  reset(): void {
    this.#context?.clearRect(0, 0, this.#canvas.width, this.#canvas.height);
  }
}
