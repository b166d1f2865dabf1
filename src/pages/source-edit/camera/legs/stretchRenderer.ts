/** Rows of the result from top to bottom, and what part of the picture's height each shows. */
export type StretchInfo = readonly { readonly y: number; readonly from: number }[];

const broadcastColours: VideoColorSpaceInit = {
  primaries: "bt709",
  transfer: "bt709",
  matrix: "bt709",
  fullRange: false,
};

/** Draws pictures stretched between rows; it fills the canvas. */
export class StretchRenderer {
  readonly #canvas: HTMLCanvasElement;
  readonly #context: CanvasRenderingContext2D | null;
  #info: StretchInfo = [];

  constructor(canvas: HTMLCanvasElement) {
    this.#canvas = canvas;
    this.#context = canvas.getContext("2d", { alpha: false });
  }

  /** Whether it can draw at all. */
  compile(): boolean {
    return this.#context !== null;
  }

  setStretchInfo(info: StretchInfo): void {
    this.#info = info;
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
    const total = this.#info.at(-1)?.y ?? 1;
    const { width: wide, height: high } = this.#canvas;
    for (const [i, { y, from }] of this.#info.entries()) {
      const next = this.#info[i + 1];
      if (!next || next.y <= y || next.from <= from) continue;
      const [top, bottom] = [y, next.y].map((row) => Math.round((row / total) * high)) as [
        number,
        number,
      ];
      const source = [0, from * height, width, (next.from - from) * height] as const;
      this.#context?.drawImage(frame, ...source, 0, top, wide, bottom - top);
    }
    frame.close();
  }

  reset(): void {
    this.#context?.clearRect(0, 0, this.#canvas.width, this.#canvas.height);
  }
}
