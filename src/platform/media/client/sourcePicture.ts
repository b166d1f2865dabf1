import { LivePicture } from "#platform/media/client/livePicture.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { Snapshot } from "#platform/media/protocol.ts";

/** A source's own picture, as it was before its filters, as large as the `<video>`. Returns what ends it. */
export function showSource(mirror: Mirror, video: HTMLVideoElement, source: Uuid): () => void {
  const picture = new LivePicture(video, { source, filtered: false });
  let engine = 0;
  const follow = ({ running }: Snapshot) => {
    if (running.engine !== engine && running.engine !== 0) picture.connect();
    engine = running.engine;
  };
  const size = new ResizeObserver(() =>
    picture.resize(video.clientWidth * devicePixelRatio, video.clientHeight * devicePixelRatio),
  );
  size.observe(video);
  const endWatch = mirror.onChange(follow);
  follow(mirror.state);
  return () => {
    endWatch();
    size.disconnect();
    picture.close();
  };
}
