import { expect, test, vi } from "vitest";

import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { Playout } from "#platform/media/engine/sound/playout.ts";
import { plainCare } from "#platform/media/engine/sound/soundCare.ts";
import { tonesIn } from "#platform/media/engine/sound/testTones.ts";
import { plainSound } from "#platform/media/programme/programme.ts";
import { soundOf } from "#platform/media/trackFrames.ts";

const [VOICE, MUSIC, GUEST] = [500, 800, 1100] as const;
const tones = [VOICE, MUSIC, GUEST];

interface Ear {
  readonly sound: ReadableStreamDefaultReader<AudioData>;
  readonly context: AudioContext;
  /** The mix's time up to which it was read. */
  time: number;
}
const earAt = ({ context }: Mixer, sound: ReadableStream<AudioData>): Ear => ({
  sound: sound.getReader(),
  context,
  time: context.currentTime,
});
const earOf = (mixer: Mixer, track: MediaStreamTrack | undefined) =>
  earAt(mixer, soundOf(track!.clone()));

/**
 * Which of the tones are heard at the left and at the right, in half a second from when a change has settled.
 * What has waited for a slow reader is from before the change.
 */
async function heardBy(ear: Ear): Promise<number[][]> {
  const sides: number[][] = [[], []];
  let rate = 48_000;
  const begin = ear.context.currentTime + 0.5;
  while (ear.time < begin + 0.5) {
    const { value } = await ear.sound.read();
    if (!value) break;
    rate = value.sampleRate;
    ear.time += value.numberOfFrames / rate;
    for (const [side, samples] of sides.entries()) {
      const part = new Float32Array(value.numberOfFrames);
      const planeIndex = Math.min(side, value.numberOfChannels - 1);
      value.copyTo(part, { planeIndex, format: "f32-planar" });
      if (ear.time > begin) samples.push(...part);
    }
    value.close();
  }
  return sides.map((samples) => tonesIn(samples, tones, rate));
}

async function startMixer(): Promise<{ mixer: Mixer; viewers: Ear }> {
  const mixer = new Mixer();
  const viewers = new Promise<Ear>((resolve) => {
    mixer.onSound = (sound) => resolve(earAt(mixer, sound));
  });
  mixer.run();
  return { mixer, viewers: await viewers };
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
  const link = earOf(mixer, mixer.soundForGuests());
  const guest = new MediaStreamAudioDestinationNode(mixer.context);
  toneOf(mixer, GUEST).connect(guest);
  mixer.addGuest("guest", guest.stream.getAudioTracks()[0]!);

  await expect.poll(() => heardBy(viewers)).toEqual(both(VOICE, MUSIC, GUEST));
  await expect.poll(() => heardBy(link)).toEqual(both(VOICE, MUSIC));
  mixer.muteVoiceForGuests(true);
  await expect.poll(() => heardBy(link)).toEqual(both(MUSIC));
});

test("a balance is heard until the sound is made one for both ears", async () => {
  const { mixer, viewers } = await startMixer();
  toneOf(mixer, MUSIC).connect(mixer.strip("film").input);
  mixer.set("film", { ...plainSound, balance: 100 }, true, plainCare);
  await expect.poll(() => heardBy(viewers)).toEqual([[], [MUSIC]]);
  mixer.set("film", { ...plainSound, balance: 100, mono: true }, true, plainCare);
  await expect.poll(() => heardBy(viewers)).toEqual(both(MUSIC));
});

test("a text is spoken to host and viewers, a voice that he tries out to him alone", async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, "play");
  const { mixer, viewers } = await startMixer();
  const endText = await mixer.playBeside(toneOf(mixer, VOICE), false);
  const speakers = play.mock.contexts.at(-1) as HTMLMediaElement;
  const host = earOf(mixer, (speakers.srcObject as MediaStream).getAudioTracks()[0]);
  const endTrial = await mixer.playBeside(toneOf(mixer, MUSIC), true);
  await expect.poll(() => heardBy(host)).toEqual(both(VOICE, MUSIC));
  await expect.poll(() => heardBy(viewers)).toEqual(both(VOICE));
  expect(speakers.paused).toBe(false);
  endTrial();
  endText();
  await expect.poll(() => heardBy(viewers)).toEqual(both());
  expect(speakers.paused).toBe(true);
});

test("the level of what has ended falls to nothing, and the mark at its peak with it", async () => {
  const { mixer } = await startMixer();
  mixer.set("film", plainSound, true, plainCare);
  const tone = toneOf(mixer, MUSIC);
  tone.connect(mixer.strip("film").input);
  await expect.poll(() => mixer.levels()["film"]?.[1]).toBeGreaterThan(0.2);
  tone.disconnect();
  await expect.poll(() => mixer.levels()["film"]).toEqual([0, 0]);
});

test("a host without speakers cannot try out a voice", async () => {
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([]);
  expect(await new Playout(new Mixer()).play(new Uint8Array(), 100, true)).toBe(false);
});
