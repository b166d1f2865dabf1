import { namedDevices } from "#platform/media/engine/devices/namedDevices.ts";
import type { Mixer } from "#platform/media/engine/sound/mixer.ts";

/** Plays sound files to the host and his viewers, one at a time: spoken texts. */
export class Playout {
  readonly #mixer: Mixer;
  #turn = 0;
  #stop: () => void = () => {};

  constructor(mixer: Mixer) {
    this.#mixer = mixer;
  }

  /**
   * Completes at the end, also when it was stopped; fails for what is no sound file. Gives whether anybody
   * could hear it: a host without speakers cannot.
   */
  async play(file: Uint8Array, volume: number, isForHostAlone: boolean): Promise<boolean> {
    this.stop();
    const turn = this.#turn;
    if (isForHostAlone && (await namedDevices("audiooutput")).length === 0) return false;
    const { context } = this.#mixer;
    const buffer = await context.decodeAudioData(file.slice().buffer);
    const source = new AudioBufferSourceNode(context, { buffer });
    const gain = new GainNode(context, { gain: Math.max(0, volume) / 100 });
    source.connect(gain);
    const end = await this.#mixer.playBeside(gain, isForHostAlone);
    if (turn === this.#turn)
      await new Promise<void>((resolve) => {
        source.addEventListener("ended", () => resolve());
        this.#stop = () => source.stop();
        source.start();
      });
    end();
    return true;
  }

  stop(): void {
    this.#turn++;
    this.#stop();
    this.#stop = () => {};
  }
}
