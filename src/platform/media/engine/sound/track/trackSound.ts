import { TRACK_SOUND } from "#platform/media/engine/sound/track/messages.ts";
// oxlint-disable-next-line import/default -- the bundler gives its address
import processor from "#platform/media/engine/sound/track/processor.ts?worker&url";
import { soundOf } from "#platform/media/trackFrames.ts";

let reader: Worker | undefined;

/** Before the first track of a mix. */
export const loadTrackSounds = (context: AudioContext): Promise<void> =>
  context.audioWorklet.addModule(processor);

/**
 * A track in the mix. Chromium's own node keeps whatever has once waited for it, a third of a second, for as long
 * as it lives: a voice would come so much later than its lips.
 */
export class TrackSound {
  readonly node: AudioWorkletNode;
  readonly #track: MediaStreamTrack;
  #rest = () => {};

  constructor(context: AudioContext, track: MediaStreamTrack) {
    const { channelCount = 1 } = track.getSettings();
    const outputChannelCount = [Math.min(2, channelCount)];
    this.node = new AudioWorkletNode(context, TRACK_SOUND, {
      numberOfInputs: 0,
      outputChannelCount,
    });
    this.#track = track;
    context.addEventListener("statechange", this.#follow);
    this.#follow();
  }

  close(): void {
    this.node.context.removeEventListener("statechange", this.#follow);
    this.#rest();
    this.node.port.postMessage("end");
    this.node.disconnect();
  }

  /** Nobody listens to it while the mix rests. */
  readonly #follow = (): void => {
    this.#rest();
    if (this.node.context.state !== "running") return;
    reader ??= new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
    const heard = this.#track.clone();
    const sound = soundOf(heard);
    const { port1, port2 } = new MessageChannel();
    this.node.port.postMessage("begin", [port1]);
    reader.postMessage(sound, [sound, port2]);
    this.#rest = () => heard.stop();
  };
}
