import { expect, test, vi } from "vitest";

import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { Playout } from "#platform/media/engine/sound/playout.ts";
import { plainCare } from "#platform/media/engine/sound/soundCare.ts";
import { plainSound } from "#platform/media/programme/programme.ts";
import { soundOf } from "#platform/media/trackFrames.ts";

const [VOICE, MUSIC, GUEST] = [500, 800, 1100] as const;
const tones = [VOICE, MUSIC, GUEST];

type Ear = ReadableStreamDefaultReader<AudioData>;
const earAt = (track: MediaStreamTrack | undefined): Ear => soundOf(track!.clone()).getReader();

/** Which of the tones are heard at the left and at the right, in half a second from when a change has settled. */
async function heardBy(ear: Ear): Promise<number[][]> {
  const sides: number[][] = [[], []];
  let rate = 48_000;
  for (let left = 1; left > 0;) {
    const { value } = await ear.read();
    if (!value) break;
    rate = value.sampleRate;
    left -= value.numberOfFrames / rate;
    for (const [side, samples] of sides.entries()) {
      const part = new Float32Array(value.numberOfFrames);
      const planeIndex = Math.min(side, value.numberOfChannels - 1);
      value.copyTo(part, { planeIndex, format: "f32-planar" });
      if (left < 0.5) samples.push(...part);
    }
    value.close();
  }
  return sides.map((samples) => tones.filter((tone) => strength(samples, tone, rate) > 0.05));
}

function strength(samples: readonly number[], tone: number, rate: number): number {
  let [real, imaginary] = [0, 0];
  for (const [at, sample] of samples.entries()) {
    const angle = (2 * Math.PI * tone * at) / rate;
    real += sample * Math.cos(angle);
    imaginary += sample * Math.sin(angle);
  }
  return (2 * Math.hypot(real, imaginary)) / samples.length;
}

async function startMixer(): Promise<{ mixer: Mixer; viewers: Ear }> {
  const mixer = new Mixer();
  const running = new Promise<ReadableStream<AudioData>>((resolve) => {
    mixer.onSound = resolve;
  });
  mixer.run();
  return { mixer, viewers: (await running).getReader() };
}

function toneOf({ context }: Mixer, frequency: number): AudioNode {
  const tone = new OscillatorNode(context, { frequency });
  tone.start();
  return tone.connect(new GainNode(context, { gain: 0.3 }));
}

const both = (...heard: number[]) => [heard, heard];

test("guests hear the host and not themselves, and his voice only while he wants it", async () => {
  const { mixer, viewers } = await startMixer();
  for (const [source, tone, isVoice] of [
    ["microphone", VOICE, true],
    ["film", MUSIC, false],
  ] as const) {
    mixer.set(source, plainSound, true, plainCare);
    toneOf(mixer, tone).connect(mixer.strip(source, isVoice).input);
  }
  const link = earAt(mixer.soundForGuests());
  const guest = new MediaStreamAudioDestinationNode(mixer.context);
  toneOf(mixer, GUEST).connect(guest);
  mixer.addGuest("guest", guest.stream.getAudioTracks()[0]!);

  expect(await heardBy(viewers)).toEqual(both(VOICE, MUSIC, GUEST));
  expect(await heardBy(link)).toEqual(both(VOICE, MUSIC));
  mixer.muteVoiceForGuests(true);
  expect(await heardBy(link)).toEqual(both(MUSIC));
});

test("a balance is heard until the sound is made one for both ears", async () => {
  const { mixer, viewers } = await startMixer();
  toneOf(mixer, MUSIC).connect(mixer.strip("film").input);
  const heardWith = (change: Partial<typeof plainSound>) => {
    mixer.set("film", { ...plainSound, ...change }, true, plainCare);
    return heardBy(viewers);
  };
  expect(await heardWith({ balance: 100 })).toEqual([[], [MUSIC]]);
  expect(await heardWith({ balance: 100, mono: true })).toEqual(both(MUSIC));
});

test("a text is spoken to host and viewers, a voice that he tries out to him alone", async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, "play");
  const { mixer, viewers } = await startMixer();
  const endText = await mixer.playBeside(toneOf(mixer, VOICE), false);
  const speakers = play.mock.contexts.at(-1) as HTMLMediaElement;
  const host = earAt((speakers.srcObject as MediaStream).getAudioTracks()[0]);
  const endTrial = await mixer.playBeside(toneOf(mixer, MUSIC), true);
  expect([await heardBy(host), await heardBy(viewers)]).toEqual([both(VOICE, MUSIC), both(VOICE)]);
  expect(speakers.paused).toBe(false);
  endTrial();
  endText();
  expect(await heardBy(viewers)).toEqual(both());
  expect(speakers.paused).toBe(true);
});

test("the level of what has ended falls to nothing, and the mark at its peak with it", async () => {
  const { mixer } = await startMixer();
  mixer.set("film", plainSound, true, plainCare);
  const tone = toneOf(mixer, MUSIC);
  tone.connect(mixer.strip("film").input);
  await expect.poll(() => mixer.levels()["film"]?.[1]).toBeGreaterThan(0.2);
  tone.disconnect();
  await expect.poll(() => mixer.levels()["film"], { timeout: 20_000 }).toEqual([0, 0]);
});

test("a host without speakers cannot try out a voice", async () => {
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([]);
  expect(await new Playout(new Mixer()).play(new Uint8Array(), 100, true)).toBe(false);
});
