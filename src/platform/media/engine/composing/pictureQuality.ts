/** Every fourth row tells enough. */
const STEP = 4;

/**
 * How much of a picture its encoder has kept: the ratio of the highest signal to the noise in the luma,
 * in dB. `chunk` must be a key frame. Closes the original.
 */
export async function qualityOf(
  original: VideoFrame,
  chunk: EncodedVideoChunk,
  config: VideoDecoderConfig,
): Promise<number> {
  const decoded: VideoFrame[] = [];
  const decoder = new VideoDecoder({
    output: (frame) => decoded.push(frame),
    error: () => {}, // flush() fails with it
  });
  try {
    decoder.configure({ ...config, optimizeForLatency: true });
    decoder.decode(chunk);
    await decoder.flush();
    const [kept] = decoded;
    if (!kept) throw new Error("the encoded picture cannot be decoded");
    return signalToNoise(await lumaOf(original), await lumaOf(kept));
  } finally {
    for (const frame of [original, ...decoded]) frame.close();
    if (decoder.state !== "closed") decoder.close();
  }
}

/** Full rows without what pads them. */
async function lumaOf(frame: VideoFrame): Promise<Uint8Array> {
  const bytes = new Uint8Array(frame.allocationSize());
  const [luma] = await frame.copyTo(bytes);
  const { width, height } = frame.visibleRect ?? { width: 0, height: 0 };
  const { offset = 0, stride = width } = luma ?? {};
  const rows = new Uint8Array(width * Math.ceil(height / STEP));
  for (let row = 0; row < height; row += STEP) {
    const start = offset + row * stride;
    rows.set(bytes.subarray(start, start + width), (row / STEP) * width);
  }
  return rows;
}

/** 100 for two that are the same. */
function signalToNoise(original: Uint8Array, kept: Uint8Array): number {
  let sum = 0;
  for (let at = 0; at < original.length; at++) sum += (original[at]! - (kept[at] ?? 0)) ** 2;
  return sum === 0 ? 100 : Math.min(100, 10 * Math.log10((255 ** 2 * original.length) / sum));
}
