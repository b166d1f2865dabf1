// Runs where the mix is made.
import { type SoundBlock, TRACK_SOUND } from "#platform/media/engine/sound/track/messages.ts";
import { SoundQueue } from "#platform/media/engine/sound/track/soundQueue.ts";

/** What TypeScript's library lacks of that place. */
declare const sampleRate: number;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void;

class TrackSoundProcessor extends AudioWorkletProcessor {
  #queue: SoundQueue | undefined;
  #isClosed = false;

  constructor() {
    super();
    // another way for the blocks each time that the mix goes on; without one the sound has ended
    this.port.addEventListener("message", ({ ports: [port] }) => {
      const queue = new SoundQueue(sampleRate);
      this.#queue = queue;
      this.#isClosed = port === undefined;
      port?.addEventListener("message", ({ data }: MessageEvent<SoundBlock>) =>
        queue.put(data.sides, data.rate),
      );
      port?.start();
    });
    this.port.start();
  }

  process(_: unknown, [output = []]: Float32Array[][]): boolean {
    this.#queue?.take(output, Date.now() / 1000);
    return !this.#isClosed;
  }
}

registerProcessor(TRACK_SOUND, TrackSoundProcessor);
