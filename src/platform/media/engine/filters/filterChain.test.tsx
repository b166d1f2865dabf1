import { expect, onTestFinished, test } from "vitest";

import { BEAUTY_FILTER } from "#common/filters.ts";
import portrait from "#platform/media/engine/devices/people/portrait.webm?url";
import { FilterChain } from "#platform/media/engine/filters/filterChain.ts";
import { finder } from "#platform/media/engine/filters/person/finder/finder.ts";
import { startFinder } from "#platform/media/engine/filters/person/finder/startFinder.ts";
import { copyFrame } from "#platform/media/engine/pixels/frames.ts";
import { bytes } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

finder.start = (port) => {
  const worker = startFinder(port);
  return () => worker.terminate();
};

test("a new camera is ready with its looks on, and one without looks at once", async () => {
  const video = document.createElement("video");
  video.muted = true;
  video.src = portrait;
  await video.play();
  const input = new Texture();
  const [plain, dressed, other] = [
    new FilterChain(60_000),
    new FilterChain(60_000),
    new FilterChain(),
  ];
  onTestFinished(() => {
    for (const each of [plain, dressed, other]) each.close();
    input.free();
  });
  const settings = { isOpenSkinBeauty: true, uniAlpha: 1 };
  const filter = { uuid: "f", type: BEAUTY_FILTER, name: "", settings, visible: true };
  for (const each of [dressed, other]) each.update([filter]);
  const frame = new VideoFrame(video, { timestamp: 0 });
  await copyFrame(frame, input);
  frame.close();
  const show = (chain = dressed) => {
    input.touch(input.width, input.height);
    const { picture } = chain.run(input);
    return picture && bytes.slice(picture.y, picture.y + picture.stride * picture.height);
  };

  const bare = show(other);
  // the finder of faces runs by then, as it does for a host who is on the air
  await expect.poll(() => show(other), { interval: 40 }).not.toEqual(bare);
  plain.run(input);
  const first = show();
  expect([plain.isReady, dressed.isReady]).toEqual([true, false]);
  let ready: typeof first;
  const isReady = () => {
    ready = show();
    return dressed.isReady;
  };
  await expect.poll(isReady, { interval: 40 }).toBe(true);
  expect(ready).not.toEqual(first);
  expect(show()).toEqual(ready); // it gets no more of them
});
