import { loadRnnoise, RnnoiseWorkletNode } from "@sapphi-red/web-noise-suppressor";
import plainBinary from "@sapphi-red/web-noise-suppressor/rnnoise.wasm?url";
import fastBinary from "@sapphi-red/web-noise-suppressor/rnnoise_simd.wasm?url";
// oxlint-disable-next-line import/default -- the bundler gives its address
import processor from "@sapphi-red/web-noise-suppressor/rnnoiseWorklet.js?url";

import { plainCare, type SoundCare } from "#platform/media/engine/sound/soundCare.ts";
import { VoiceLeveller } from "#platform/media/engine/sound/voiceLeveller.ts";

/** By so many samples the suppression is late; what passes it by must wait as long. */
const SUPPRESSION_DELAY = 992;
const GLIDE = 0.02;
/** The limiter raises everything by 1.7 dB, which nobody has asked for. */
const AFTER_LIMITER = 0.822;

/**
 * Noise suppression and gain of one source, between `input` and `output`. What changes nothing is not
 * there: a sound as it comes costs nothing. Any change is heard at once, without opening a device anew.
 */
export class CareChain {
  readonly input: GainNode;
  readonly output: GainNode;
  readonly #context: AudioContext;
  readonly #gain: GainNode;
  #care = plainCare;
  #suppression: Suppression | undefined;
  #limiter: DynamicsCompressorNode | undefined;
  #voice: VoiceLeveller | undefined;
  /** What the leveller hears, and where. */
  #meter: { node: AnalyserNode; at: AudioNode } | undefined;

  constructor(context: AudioContext) {
    this.#context = context;
    this.input = new GainNode(context);
    this.#gain = new GainNode(context);
    this.output = new GainNode(context);
    this.input.connect(this.#gain).connect(this.output);
  }

  set(care: SoundCare): void {
    const before = this.#care;
    this.#care = care;
    const isLevellingNew = care.isLevelled !== before.isLevelled;
    if (isLevellingNew) this.#voice = care.isLevelled ? new VoiceLeveller() : undefined;
    const isHeardElsewhere = isLevellingNew || care.noise > 0 !== before.noise > 0;
    if (isHeardElsewhere) this.#endMeter();
    if (care.noise !== before.noise) this.#suppress(care.noise);
    if (isHeardElsewhere && care.isLevelled) this.#startMeter();
    if (!care.isLevelled) this.#amplify(care.gain);
    this.#limit(care.isLevelled || care.gain > 0);
  }

  /** To be called every 50 ms. */
  look(): void {
    if (!this.#voice || !this.#meter) return;
    const { node } = this.#meter;
    const samples = new Float32Array(node.fftSize);
    node.getFloatTimeDomainData(samples);
    const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
    this.#amplify(this.#voice.next(10 * Math.log10(power + 1e-10)));
  }

  close(): void {
    this.#suppression?.close();
    this.input.disconnect();
    this.output.disconnect();
  }

  #suppress(share: number): void {
    if (share > 0 && !this.#suppression) {
      this.#suppression = new Suppression(this.#context, this.#gain);
      this.input.disconnect(this.#gain);
      this.input.connect(this.#suppression.input);
    } else if (share === 0 && this.#suppression) {
      this.input.disconnect(this.#suppression.input);
      this.input.connect(this.#gain);
      this.#suppression.close();
      this.#suppression = undefined;
    }
    this.#suppression?.set(share);
  }

  #startMeter(): void {
    // before the gain, which would else chase itself
    const at = this.#suppression?.output ?? this.input;
    const node = new AnalyserNode(this.#context, { fftSize: 2048 });
    at.connect(node);
    this.#meter = { node, at };
  }

  #endMeter(): void {
    if (this.#meter) this.#meter.at.disconnect(this.#meter.node);
    this.#meter = undefined;
  }

  #amplify(decibels: number): void {
    const { currentTime } = this.#context;
    this.#gain.gain.setTargetAtTime(10 ** (decibels / 20), currentTime, GLIDE);
  }

  /** What is raised must not be cut off at full scale. */
  #limit(isNeeded: boolean): void {
    if (isNeeded === (this.#limiter !== undefined)) return;
    this.#gain.disconnect();
    this.#limiter?.disconnect();
    this.output.gain.value = isNeeded ? AFTER_LIMITER : 1;
    this.#limiter = isNeeded
      ? new DynamicsCompressorNode(this.#context, {
          threshold: -3,
          knee: 0,
          ratio: 20,
          attack: 0.001,
          release: 0.1,
        })
      : undefined;
    if (this.#limiter) this.#gain.connect(this.#limiter).connect(this.output);
    else this.#gain.connect(this.output);
  }
}

let loaded: Promise<ArrayBuffer> | undefined;

/** The same sound twice: cleaned, and as it came. The host's level says how much of each is heard. */
class Suppression {
  readonly input: GainNode;
  readonly output: GainNode;
  readonly #plain: GainNode;
  readonly #clean: GainNode;
  #node: RnnoiseWorkletNode | undefined;
  #share = 0;
  #isClosed = false;

  constructor(context: AudioContext, next: AudioNode) {
    this.input = new GainNode(context);
    this.output = new GainNode(context);
    this.#plain = new GainNode(context);
    this.#clean = new GainNode(context, { gain: 0 });
    const delayTime = SUPPRESSION_DELAY / context.sampleRate;
    const late = new DelayNode(context, { delayTime, maxDelayTime: 1 });
    this.input.connect(late).connect(this.#plain).connect(this.output);
    this.#clean.connect(this.output);
    this.output.connect(next);
    this.#open(context).catch((error: unknown) => {
      console.warn("[engine] no noise suppression", error);
    });
  }

  async #open(context: AudioContext): Promise<void> {
    loaded ??= context.audioWorklet
      .addModule(processor)
      .then(() => loadRnnoise({ url: plainBinary, simdUrl: fastBinary }));
    const wasmBinary = await loaded;
    if (this.#isClosed) return;
    this.#node = new RnnoiseWorkletNode(context, { wasmBinary, maxChannels: 2 });
    this.input.connect(this.#node).connect(this.#clean);
    // it begins with silence
    setTimeout(() => this.#mix(), 300);
  }

  set(share: number): void {
    this.#share = share;
    if (this.#node) this.#mix();
  }

  #mix(): void {
    const { currentTime } = this.input.context;
    this.#plain.gain.setTargetAtTime(1 - this.#share, currentTime, GLIDE);
    this.#clean.gain.setTargetAtTime(this.#share, currentTime, GLIDE);
  }

  close(): void {
    this.#isClosed = true;
    this.output.disconnect();
    this.input.disconnect();
    this.#node?.destroy();
  }
}
