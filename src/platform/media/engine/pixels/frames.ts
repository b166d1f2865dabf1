import {
  blitter,
  bytes,
  type Picture,
  planesOf,
  release,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

/** In which every picture of the blitter is kept. */
export const broadcastColours: VideoColorSpaceInit = {
  primaries: "bt709",
  transfer: "bt709",
  matrix: "bt709",
  fullRange: false,
};

/** What a device's frames really hold, where they say something else. */
export type Colours = Partial<Pick<VideoColorSpaceInit, "matrix" | "fullRange">>;

/** Copies a frame of any format into the texture, in the blitter's colours. The frame stays open. */
export async function copyFrame(
  frame: VideoFrame,
  texture: Texture,
  colours: Colours = {},
): Promise<void> {
  // films from telephones lie on their side and say so
  const quarters = ((frame as { rotation?: number }).rotation ?? 0) / 90;
  if (quarters === 0) await copyAsItLies(frame, texture, colours);
  else {
    const lying = new Texture();
    try {
      await copyAsItLies(frame, lying, colours);
      turnInto(texture, lying, quarters);
    } finally {
      lying.free();
    }
  }
  texture.touch(frame.displayWidth, frame.displayHeight);
}

function turnInto(texture: Texture, { picture, columns, rows }: Texture, quarters: number): void {
  if (!picture) return;
  const [width, height] = quarters === 2 ? [columns, rows] : [rows, columns];
  const into = planesOf(texture.prepare(width, height, picture.alpha > 0));
  for (const [index, [src, ss, w, h]] of planesOf(picture).entries()) {
    const [dst = 0, ds = 0] = into[index] ?? [];
    blitter.quarter(src, ss, w, h, dst, ds, quarters);
  }
}

async function copyAsItLies(frame: VideoFrame, texture: Texture, colours: Colours): Promise<void> {
  const { format } = frame;
  const { width, height } = frame.visibleRect ?? {
    width: frame.codedWidth,
    height: frame.codedHeight,
  };
  if (format === "I420" || format === "NV12") {
    const picture = texture.prepare(width, height);
    if (format === "I420") await copyPlanes(frame, picture);
    else await copyInterleaved(frame, picture);
    const { matrix, fullRange } = frame.colorSpace;
    toBroadcastColours(picture, { matrix, fullRange, ...colours });
  } else {
    // everything else comes as RGBA: pictures with transparency, rare video formats, captured windows
    const hasAlpha = format !== null && /A/.test(format);
    const room = reserve(width * height * 4);
    try {
      const view = bytes.subarray(room, room + width * height * 4);
      await frame.copyTo(view, { format: "RGBA", layout: [{ offset: 0, stride: width * 4 }] });
      fromRgba(room, width, height, texture.prepare(width, height, hasAlpha));
    } finally {
      release(room);
    }
  }
}

/** Pixels as a canvas gives them. */
export function copyPixels({ data, width, height }: ImageData, texture: Texture): void {
  const room = reserve(data.length);
  try {
    bytes.set(data, room);
    fromRgba(room, width, height, texture.prepare(width, height, true));
  } finally {
    release(room);
  }
}

function fromRgba(pixels: number, width: number, height: number, into: Picture): void {
  const { y, stride, u, v, halfStride, alpha, halfAlpha } = into;
  blitter.fromRgba(
    pixels,
    width,
    height,
    y,
    stride,
    u,
    v,
    halfStride,
    alpha,
    halfAlpha,
    into.width,
    into.height,
  );
}

async function copyPlanes(
  frame: VideoFrame,
  { y, u, v, stride, halfStride }: Picture,
): Promise<void> {
  await frame.copyTo(bytes, {
    layout: [
      { offset: y, stride },
      { offset: u, stride: halfStride },
      { offset: v, stride: halfStride },
    ],
  });
}

async function copyInterleaved(frame: VideoFrame, picture: Picture): Promise<void> {
  const { y, u, v, stride, halfStride, width, height } = picture;
  const colours = reserve(halfStride * height);
  try {
    const layout = [
      { offset: y, stride },
      { offset: colours, stride: 2 * halfStride },
    ];
    await frame.copyTo(bytes, { layout });
    blitter.split(colours, 2 * halfStride, u, v, halfStride, width / 2, height / 2);
  } finally {
    release(colours);
  }
}

type Row = readonly [number, number, number];

/** Shares of red and blue in the luma; green has the rest. */
const matrices: Record<string, readonly [red: number, blue: number]> = {
  bt709: [0.2126, 0.0722],
  smpte170m: [0.299, 0.114],
  bt470bg: [0.299, 0.114],
  "bt2020-ncl": [0.2627, 0.0593],
};

/** Cameras and old files have another matrix, some the full range. */
function toBroadcastColours(picture: Picture, { matrix, fullRange }: Colours): void {
  // what says nothing is a camera or a small old file
  const factors = conversion(matrix ?? "smpte170m", fullRange ?? false);
  if (!factors) return;
  const { y, stride, u, v, halfStride, width, height } = picture;
  blitter.convert(y, stride, u, v, halfStride, width, height, ...factors);
}

const conversions = new Map<string, readonly number[] | undefined>();

function conversion(matrix: string, fullRange: boolean): readonly number[] | undefined {
  const key = `${matrix} ${fullRange}`;
  if (!conversions.has(key)) conversions.set(key, conversionFactors(matrix, fullRange));
  return conversions.get(key);
}

/** In 1/4096 as the blitter wants them; nothing when the colours are right already. */
function conversionFactors(matrix: string, fullRange: boolean): readonly number[] | undefined {
  const from = matrices[matrix];
  const to = matrices["bt709"];
  if (!from || !to || (matrix === "bt709" && !fullRange)) return undefined;
  const [red, blue] = from;
  const green = 1 - red - blue;
  // what one step of U or V adds to red, green and blue, with luma 0..219 and colours -112..112
  const [lumaSpan, colourSpan] = fullRange ? [255, 255] : [219, 224];
  const perU: Row = [
    0,
    (-2 * blue * (1 - blue)) / green / colourSpan,
    (2 * (1 - blue)) / colourSpan,
  ];
  const perV: Row = [(2 * (1 - red)) / colourSpan, (-2 * red * (1 - red)) / green / colourSpan, 0];
  const [toRed, toBlue] = to;
  const luma = ([r, g, b]: Row) => toRed * r + (1 - toRed - toBlue) * g + toBlue * b;
  const u = (row: Row) => ((row[2] - luma(row)) / (2 * (1 - toBlue))) * 224;
  const v = (row: Row) => ((row[0] - luma(row)) / (2 * (1 - toRed))) * 224;
  const gain = 219 / lumaSpan;
  return [
    ...[gain, luma(perU) * 219, luma(perV) * 219].map((factor) => Math.round(factor * 4096)),
    fullRange ? 16 : 0,
    ...[u(perU), u(perV), v(perU), v(perV)].map((factor) => Math.round(factor * 4096)),
  ];
}
