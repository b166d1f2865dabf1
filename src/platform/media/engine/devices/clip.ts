/** What every player knows. */
const CODEC = "video/mp4;codecs=avc1.640028";
/** Long enough to see what is wrong with a camera. */
const LENGTH = 10_000;

/** What a camera itself gives, before any filter, as the bytes of an MP4 file. */
export async function recordClip(track: MediaStreamTrack): Promise<Uint8Array> {
  const own = track.clone(); // the programme's may end meanwhile
  const recorder = new MediaRecorder(new MediaStream([own]), { mimeType: CODEC });
  const parts: Blob[] = [];
  recorder.addEventListener("dataavailable", ({ data }) => parts.push(data));
  try {
    await new Promise<void>((resolve, reject) => {
      recorder.addEventListener("stop", () => resolve()); // also when the camera is pulled out
      recorder.addEventListener("error", () => reject(new Error("the camera cannot be recorded")));
      recorder.start();
      setTimeout(() => {
        if (recorder.state !== "inactive") recorder.stop();
      }, LENGTH);
    });
    return new Uint8Array(await new Blob(parts).arrayBuffer());
  } finally {
    own.stop();
  }
}
