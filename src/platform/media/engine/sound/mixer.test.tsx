import { expect, test } from "vitest";

import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { plainCare } from "#platform/media/engine/sound/soundCare.ts";
import { plainSound } from "#platform/media/programme/programme.ts";
import { soundOf } from "#platform/media/trackFrames.ts";

const [VOICE, MUSIC, GUEST] = [500, 800, 1100];

/** How strong each of these tones is in the sound of half a second. */
async function tonesIn(frames: ReadableStream<AudioData>): Promise<Record<number, boolean>> {
  const reader = frames.getReader();
  const samples: number[] = [];
  let rate = 48_000;
  for (let left = 1; left > 0;) {
    const { value } = await reader.read();
    if (!value) break;
    const part = new Float32Array(value.numberOfFrames);
    value.copyTo(part, { planeIndex: 0, format: "f32-planar" });
    rate = value.sampleRate;
    left -= value.numberOfFrames / rate;
    if (left < 0.5) samples.push(...part);
    value.close();
  }
  await reader.cancel();
  const strength = (tone: number) => {
    let [real, imaginary] = [0, 0];
    for (const [at, sample] of samples.entries()) {
      const angle = (2 * Math.PI * tone * at) / rate;
      real += sample * Math.cos(angle);
      imaginary += sample * Math.sin(angle);
    }
    return (2 * Math.hypot(real, imaginary)) / samples.length;
  };
  return Object.fromEntries([VOICE, MUSIC, GUEST].map((tone) => [tone, strength(tone) > 0.05]));
}

test("guests hear the host and not themselves, and his voice only while he wants it", async () => {
  const mixer = new Mixer();
  const play = (frequency: number | undefined, into: AudioNode) => {
    const tone = new OscillatorNode(mixer.context, { frequency: frequency! });
    const quiet = new GainNode(mixer.context, { gain: 0.3 });
    tone.connect(quiet).connect(into);
    tone.start();
  };
  const running = new Promise<ReadableStream<AudioData>>((resolve) => {
    mixer.onSound = resolve;
  });
  mixer.run();
  const viewers = await running;
  for (const [source, tone, isVoice] of [
    ["microphone", VOICE, true],
    ["film", MUSIC, false],
  ] as const) {
    mixer.set(source, plainSound, true, plainCare);
    play(tone, mixer.strip(source, isVoice).input);
  }
  const link = mixer.soundForGuests();
  const guest = new MediaStreamAudioDestinationNode(mixer.context);
  play(GUEST, guest);
  mixer.addGuest("guest", guest.stream.getAudioTracks()[0]!);

  expect(await tonesIn(viewers)).toEqual({ [VOICE]: true, [MUSIC]: true, [GUEST]: true });
  expect(await tonesIn(soundOf(link.clone()))).toEqual({
    [VOICE]: true,
    [MUSIC]: true,
    [GUEST]: false,
  });
  mixer.muteVoiceForGuests(true);
  expect(await tonesIn(soundOf(link.clone()))).toEqual({
    [VOICE]: false,
    [MUSIC]: true,
    [GUEST]: false,
  });
});
