import { MonitoringType } from "#common/sound.ts";
import { CareChain } from "#platform/media/engine/sound/careChain.ts";
import type { SoundCare } from "#platform/media/engine/sound/soundCare.ts";
import { peakOf } from "#platform/media/engine/sound/voiceLevels.ts";
import type { Sound } from "#platform/media/programme/programme.ts";

/** The longest delay that a host can set, in seconds. */
const LONGEST_DELAY = 20;
/** The mark at the last peak stays for this many milliseconds, then it falls by this factor a look. */
const HOLD = 1500;
const FALL = 0.9;
/** Below it there is nothing, or the mark would never reach the ground. */
const FAINTEST = 0.001;
/** Volumes and balances glide in about three times as many seconds: a step would click. */
const GLIDE = 0.01;

/** One source in the mix: noise suppression and gain, mono, balance, delay, volume, meter, then the viewers and the host's speakers. */
export class Strip {
  /** Connect the source's sound here. */
  readonly input: GainNode;
  readonly #care: CareChain;
  readonly #width: GainNode;
  readonly #stereo: GainNode;
  readonly #sides: readonly [GainNode, GainNode];
  readonly #delay: DelayNode;
  readonly #volume: GainNode;
  readonly #toOutput: GainNode;
  readonly #toMonitor: GainNode;
  readonly #meter: AnalyserNode;
  readonly #samples = new Float32Array(2048);
  #hold = 0;
  #held = 0;

  constructor(context: AudioContext, output: AudioNode, monitor: AudioNode) {
    const stereo: AudioNodeOptions = { channelCount: 2, channelCountMode: "explicit" };
    this.#care = new CareChain(context);
    this.input = this.#care.input;
    this.#width = new GainNode(context, stereo);
    this.#stereo = new GainNode(context, stereo);
    const sides = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
    const both = new ChannelMergerNode(context, { numberOfInputs: 2 });
    this.#sides = [new GainNode(context), new GainNode(context)];
    this.#delay = new DelayNode(context, { maxDelayTime: LONGEST_DELAY });
    this.#volume = new GainNode(context, { gain: 0 });
    this.#meter = new AnalyserNode(context, { fftSize: this.#samples.length });
    this.#toOutput = new GainNode(context);
    this.#toMonitor = new GainNode(context, { gain: 0 });

    this.#care.output.connect(this.#width).connect(this.#stereo).connect(sides);
    for (const [index, side] of this.#sides.entries()) {
      sides.connect(side, index);
      side.connect(both, 0, index);
    }
    both.connect(this.#delay).connect(this.#volume);
    this.#volume.connect(this.#meter);
    this.#volume.connect(this.#toOutput).connect(output);
    this.#volume.connect(this.#toMonitor).connect(monitor);
  }

  get isMonitored(): boolean {
    return this.#toMonitor.gain.value > 0;
  }

  set(sound: Sound, isHeard: boolean, care: SoundCare): void {
    this.#care.set(care);
    const { volume, muted, balance, mono, syncOffset, monitoring } = sound;
    const now = this.input.context.currentTime;
    this.#width.channelCount = mono ? 1 : 2;
    for (const [index, { gain }] of this.#sides.entries()) {
      // one sound for both ears has no sides
      const share = mono ? 1 : (index === 0 ? 100 - balance : balance) / 50;
      gain.setTargetAtTime(Math.max(0, Math.min(1, share)), now, GLIDE);
    }
    this.#delay.delayTime.value = Math.max(0, Math.min(LONGEST_DELAY, syncOffset / 1000));
    const loudness = muted || !isHeard ? 0 : Math.max(0, volume) / 100;
    this.#volume.gain.setTargetAtTime(loudness, now, GLIDE);
    this.#toOutput.gain.value = monitoring === MonitoringType.MONITOR_ONLY ? 0 : 1;
    this.#toMonitor.gain.value = monitoring === MonitoringType.MONITOR_OFF ? 0 : 1;
  }

  /** The highest sample of the last 43 ms, and the mark at the last peak; 1 is full scale. */
  level(): [peak: number, hold: number] {
    this.#care.look();
    this.#meter.getFloatTimeDomainData(this.#samples);
    const peak = peakOf(this.#samples);
    const now = performance.now();
    if (peak >= this.#hold) {
      this.#hold = peak;
      this.#held = now;
    } else if (now - this.#held > HOLD) {
      const fallen = this.#hold * FALL;
      this.#hold = Math.max(peak, fallen < FAINTEST ? 0 : fallen);
    }
    return [Math.min(1, peak), Math.min(1, this.#hold)];
  }

  /** What is left in the quieter half of the same time, as its mean: between two words it is so short. */
  ground(): number {
    this.#meter.getFloatTimeDomainData(this.#samples);
    const half = this.#samples.length / 2;
    return Math.min(meanOf(this.#samples.subarray(0, half)), meanOf(this.#samples.subarray(half)));
  }

  close(): void {
    this.#care.close();
    for (const node of [this.#width, this.#volume, this.#toOutput, this.#toMonitor])
      node.disconnect();
  }
}

function meanOf(samples: Float32Array): number {
  let power = 0;
  for (let index = 0; index < samples.length; index++) power += samples[index]! ** 2;
  return Math.sqrt(power / samples.length);
}
