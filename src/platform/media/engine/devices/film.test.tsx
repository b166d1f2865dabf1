import { expect, test } from "vitest";

import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import { Film } from "#platform/media/engine/devices/film.ts";
import { silence } from "#platform/media/engine/devices/testSilence.ts";
import { Mixer } from "#platform/media/engine/sound/mixer.ts";

test("a film goes on while nobody hears the mix, which rests again after it", async () => {
  const mixer = new Mixer();
  const tools = { source: "film", mixer, showFeed: () => {}, facts: () => {} };
  let position = 0;
  const film = new Film(silence(10), tools as unknown as DeviceTools, {
    settled: () => {},
    playing: () => {},
    moved: (seconds) => (position = seconds),
    ended: () => {},
    failed: () => {},
  });
  film.play();
  await expect.poll(() => position).toBeGreaterThan(0.3);
  film.pause();
  await expect.poll(() => mixer.context.state).toBe("suspended");
  film.play();
  await expect.poll(() => mixer.context.state).toBe("running");
  film.close();
  await expect.poll(() => mixer.context.state).toBe("suspended");
});
