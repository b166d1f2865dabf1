import type { Mixer } from "#platform/media/engine/sound/mixer.ts";

/** Plays sound files into the programme, one at a time: spoken texts. */
export class Playout {
  readonly #mixer: Mixer;
  #stop: () => void = () => {};

  constructor(mixer: Mixer) {
    this.#mixer = mixer;
  }

  /** Completes at the end, also when it was stopped; fails for what is no sound file. */
  async play(file: Uint8Array, volume: number): Promise<void> {
    this.stop();
    const { context } = this.#mixer;
    const buffer = await context.decodeAudioData(file.slice().buffer);
    const source = new AudioBufferSourceNode(context, { buffer });
    const gain = new GainNode(context, { gain: Math.max(0, volume) / 100 });
    source.connect(gain);
    this.#mixer.addToMix(gain);
    const end = this.#mixer.run();
    await new Promise<void>((resolve) => {
      source.addEventListener("ended", () => resolve());
      this.#stop = () => source.stop();
      source.start();
    });
    end();
    gain.disconnect();
  }

  stop(): void {
    this.#stop();
    this.#stop = () => {};
  }
}
