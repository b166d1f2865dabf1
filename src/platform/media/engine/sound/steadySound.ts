import { clamp } from "lodash-es";

/**
 * In seconds, how much sound waits to be heard. The context takes 50 ms at once, and a busy machine brings the
 * next piece later: what is missing then is a hole.
 */
const AT_FIRST = 0.1;
const [LEAST, MOST] = [0.07, 0.2];
/** What waits longer is too old. */
const OLD = 1;
/** What came late is caught up with in so many seconds, but never faster than by this share: nobody hears that. */
const CATCH_UP = 10;
const FASTEST = 0.02;

/** Sound that comes from another process piece by piece, heard without seams. */
export class SteadySound {
  readonly #output: AudioNode;
  /** When the next piece begins, in the context's samples. */
  #next = 0;

  constructor(output: AudioNode) {
    this.#output = output;
  }

  /** `samples`: of the left and the right in turn, as many a second as the context has. */
  play(samples: Float32Array): void {
    const { context } = this.#output;
    const { sampleRate, currentTime } = context;
    if (context.state !== "running") return; // else all of it would wait, and sound at once
    if (this.#next < currentTime * sampleRate)
      this.#next = Math.round((currentTime + AT_FIRST) * sampleRate);
    const waiting = this.#next / sampleRate - currentTime;
    if (waiting > OLD) return;
    const length = samples.length / 2;
    const buffer = new AudioBuffer({ length, sampleRate, numberOfChannels: 2 });
    for (const side of [0, 1]) {
      const channel = buffer.getChannelData(side);
      for (let at = 0; at < length; at++) channel[at] = samples[2 * at + side]!;
    }
    // the other clock runs a little faster or slower, too: a sample more or less is not heard
    const faster = clamp((waiting - MOST) / CATCH_UP, 0, FASTEST);
    const played = length - (waiting < LEAST ? -1 : Math.ceil(faster * length));
    const piece = new AudioBufferSourceNode(context, { buffer, playbackRate: length / played });
    piece.connect(this.#output);
    piece.start(this.#next / sampleRate);
    this.#next += played;
  }
}
