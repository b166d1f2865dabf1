import { expect, test } from "vitest";

import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import { Film } from "#platform/media/engine/devices/film.ts";
import { Mixer } from "#platform/media/engine/sound/mixer.ts";

/** Ten seconds of silence as a file: 8000 samples a second of 8 bits. */
function silence(): string {
  const size = 80_000;
  const head = new DataView(new ArrayBuffer(44));
  const words = { 0: "RIFF", 8: "WAVE", 12: "fmt ", 36: "data" };
  for (const [at, word] of Object.entries(words))
    new Uint8Array(head.buffer).set(new TextEncoder().encode(word), Number(at));
  for (const [at, value] of [
    [4, 36 + size],
    [16, 16],
    [24, 8000],
    [28, 8000],
    [40, size],
  ] as const)
    head.setUint32(at, value, true);
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.setUint16(at, value, true);
  return URL.createObjectURL(new Blob([head, new Uint8Array(size).fill(128)]));
}

test("a film goes on while nobody hears the mix, which rests again after it", async () => {
  const mixer = new Mixer();
  const tools = { source: "film", mixer, showFeed: () => {}, facts: () => {} };
  let position = 0;
  const film = new Film(silence(), tools as unknown as DeviceTools, {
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
