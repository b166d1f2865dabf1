import { expect, test } from "vitest";

import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { OwnPicture } from "#platform/media/engine/room/ownPicture.ts";

test("a second guest sees the host at once, however long the first has been there", async () => {
  const own = new Texture();
  own.prepare(72, 128);
  own.touch(72, 128);
  const seen: number[] = [];
  const picture = new OwnPicture(
    new WritableStream<VideoFrame>({
      write(frame) {
        seen.push(frame.timestamp / 1000);
        frame.close();
      },
    }),
  );
  const second = 10_000;
  for (let time = 0; time < second; time += 40) picture.send(own, time, false);
  for (let time = second; time < second + 1000; time += 40) picture.send(own, time, true);
  await expect.poll(() => seen.filter((time) => time >= second).length).toBeGreaterThan(12);
  expect(seen.find((time) => time >= second)).toBe(second);
});
