import { NewestPictures } from "#platform/media/engine/devices/newestPictures.ts";
import { broadcastColours } from "#platform/media/engine/pixels/frames.ts";
import { newVideoTrack } from "#platform/media/trackFrames.ts";

/** A screen's pictures as main sends them, on a track like a camera's: it ends when no more come. */
export function openScreen(body: ReadableStream<Uint8Array>): MediaStream {
  const track = newVideoTrack();
  const writer = track.writable.getWriter();
  const reader = body.getReader();
  const decoder = new VideoDecoder({
    // a track that nobody wants any more takes nothing
    output: (frame) =>
      void writer.write(frame).catch(() => {
        frame.close();
        reader.cancel().catch(() => {});
      }),
    error: (error) => void reader.cancel(error).catch(() => {}),
  });
  void (async () => {
    let newest = new NewestPictures();
    let config: VideoDecoderConfig | undefined;
    for await (const { type, time, data } of picturesIn(reader)) {
      if (decoder.state === "closed") break;
      if (type === "decoder") {
        newest = new NewestPictures();
        config = configOf(data);
        decoder.configure(config);
        continue;
      }
      const verdict = newest.judge({ type, time }, decoder.decodeQueueSize, performance.now());
      if (verdict === "skip" || !config) continue;
      if (verdict === "anew") {
        decoder.reset();
        decoder.configure(config);
      }
      decoder.decode(new EncodedVideoChunk({ type, timestamp: time * 1000, data }));
    }
  })()
    .catch((error: unknown) => console.warn("[engine] screen", error))
    .finally(() => {
      if (decoder.state !== "closed") decoder.close();
      track.dispatchEvent(new Event("ended"));
    });
  return new MediaStream([track]);
}

function configOf(description: Uint8Array<ArrayBuffer>): VideoDecoderConfig {
  const profile = [...description.subarray(1, 4)].map((byte) => byte.toString(16).padStart(2, "0"));
  return {
    codec: `avc1.${profile.join("")}`,
    description,
    colorSpace: broadcastColours,
    optimizeForLatency: true,
  };
}

interface Picture {
  /** "decoder": its set-up record, before the first picture. */
  readonly type: "decoder" | EncodedVideoChunkType;
  /** Milliseconds. */
  readonly time: number;
  readonly data: Uint8Array<ArrayBuffer>;
}

const [FILE_HEAD, TAG_HEAD, PICTURE_HEAD, TAG_END] = [13, 11, 5, 4];
const PICTURE_TAG = 9;
/** With this letter a file begins, and no tag. */
const FILE = "F".charCodeAt(0);

/** The pictures of an FLV stream, in which one file may follow the other. */
async function* picturesIn(
  reader: ReadableStreamDefaultReader<Uint8Array>,
): AsyncIterable<Picture> {
  let rest = new Uint8Array();
  let begin = 0;
  for (;;) {
    const { value, done } = await reader.read();
    if (done) return;
    const joined = new Uint8Array(rest.length + value.length);
    joined.set(rest);
    joined.set(value, rest.length);
    rest = joined;
    const view = new DataView(rest.buffer);
    while (rest.length >= begin + TAG_HEAD) {
      if (rest[begin] === FILE) {
        begin += FILE_HEAD;
        continue;
      }
      const size = view.getUint32(begin) & 0xff_ff_ff;
      const end = begin + TAG_HEAD + size + TAG_END;
      if (rest.length < end) break;
      const body = rest.slice(begin + TAG_HEAD, end - TAG_END);
      const [kind = 0, isPicture = 0] = body;
      const type = isPicture === 0 ? "decoder" : kind >> 4 === 1 ? "key" : "delta";
      const time = (view.getUint32(begin + 4) >>> 8) | (view.getUint8(begin + 7) << 24);
      // an empty one ends the stream
      if (rest[begin] === PICTURE_TAG && body.length > PICTURE_HEAD)
        yield { type, time, data: body.slice(PICTURE_HEAD) };
      begin = end;
    }
    if (begin > rest.length) continue; // less than the file's head
    rest = rest.slice(begin);
    begin = 0;
  }
}
