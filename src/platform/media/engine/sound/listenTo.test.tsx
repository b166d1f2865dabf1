import { expect, test } from "vitest";

import { listenTo } from "#platform/media/engine/sound/listenTo.ts";
import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { plainCare } from "#platform/media/engine/sound/soundCare.ts";
import { plainSound } from "#platform/media/programme/programme.ts";

const RATE = 48_000;

/** One second of it, for ever. */
function play(mixer: Mixer, source: string, sample: (at: number) => number, noise = 0): void {
  const buffer = new AudioBuffer({ length: RATE, sampleRate: RATE });
  buffer.copyToChannel(
    Float32Array.from({ length: RATE }, (_, at) => sample(at)),
    0,
  );
  const player = new AudioBufferSourceNode(mixer.context, { buffer, loop: true });
  mixer.set(source, plainSound, true, { ...plainCare, noise });
  player.connect(mixer.strip(source).input);
  player.start();
}

const hiss = () => 0.2 * (Math.random() - 0.5);
/** A fan's: the suppression knows it each time, of a hiss it learns some and others never. */
function rumble(): () => number {
  let last = 0;
  return () => (last = (last + 0.04 * (Math.random() - 0.5)) / 1.02);
}
/** Four words a second, with as little between them as a fast speaker leaves. */
const words = (at: number) => (at % 12_000 < 9000 ? 0.5 * Math.sin(at / 20) : 0);

test("a voice without a pause is no noise, and what is suppressed is none any more", async () => {
  const mixer = new Mixer();
  play(mixer, "voice", words);
  play(mixer, "voice in a noisy room", (at) => words(at) + hiss());
  play(mixer, "cured room", rumble(), 1);
  const end = mixer.run();
  const left = async () => (await listenTo(mixer, 1000))["cured room"]?.noise;
  await expect.poll(left).toBeLessThan(-45); // the suppression has begun
  const heard = await listenTo(mixer, 3000);
  end();
  expect(heard["voice"]?.loudest).toBeGreaterThan(-10);
  expect(heard["voice"]?.noise).toBeLessThan(-60);
  expect(heard["voice in a noisy room"]?.noise).toBeGreaterThan(-30);
  expect(heard["cured room"]?.loudest).toBeGreaterThan(-30);
  expect(heard["cured room"]?.noise).toBeLessThan(-45);
});
