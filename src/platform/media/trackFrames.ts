/** Chromium's own classes between a track and its frames; TypeScript's library lacks them. */
interface TrackFrames {
  MediaStreamTrackProcessor: {
    new (options: { track: MediaStreamVideoTrack; maxBufferSize: number }): {
      readable: ReadableStream<VideoFrame>;
    };
    new (options: { track: MediaStreamAudioTrack; maxBufferSize: number }): {
      readable: ReadableStream<AudioData>;
    };
  };
  MediaStreamTrackGenerator: new (options: { kind: "video" }) => MediaStreamTrack & {
    writable: WritableStream<VideoFrame>;
  };
}

export type MediaStreamVideoTrack = MediaStreamTrack & { kind: "video" };
export type MediaStreamAudioTrack = MediaStreamTrack & { kind: "audio" };

const classes = globalThis as unknown as TrackFrames;

/** Only the newest frame waits: a reader that was held up must not stay behind for ever. */
export function videoFramesOf(track: MediaStreamTrack): ReadableStream<VideoFrame> {
  const own = track as MediaStreamVideoTrack;
  return new classes.MediaStreamTrackProcessor({ track: own, maxBufferSize: 1 }).readable;
}

/** Five seconds wait for a reader that was held up: what does not fit in is a hole in the sound. */
export function soundOf(track: MediaStreamTrack): ReadableStream<AudioData> {
  const own = track as MediaStreamAudioTrack;
  return new classes.MediaStreamTrackProcessor({ track: own, maxBufferSize: 500 }).readable;
}

/** A track that shows the frames written to it. */
export function newVideoTrack(): MediaStreamTrack & { writable: WritableStream<VideoFrame> } {
  return new classes.MediaStreamTrackGenerator({ kind: "video" });
}
