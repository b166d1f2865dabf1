import type { Mixer } from "#platform/media/engine/sound/mixer.ts";
import type { Strip } from "#platform/media/engine/sound/strip.ts";
import { decibels, peakOf, VoiceMeter } from "#platform/media/engine/sound/voiceLevels.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { HeardSource } from "#platform/media/protocol.ts";

const EVERY = 50;

/** How loud everything is that comes into the mix, and its noise, over so many milliseconds. */
export async function listenTo(mixer: Mixer, time: number): Promise<Record<Uuid, HeardSource>> {
  const endRun = mixer.run();
  const ears = new Map<Uuid, Ear>();
  for (let passed = 0; passed < time; passed += EVERY) {
    await new Promise((resolve) => setTimeout(resolve, EVERY));
    for (const [source, strip] of mixer.strips) {
      const ear = ears.get(source) ?? new Ear(strip); // a device opens when it can
      ears.set(source, ear);
      ear.listen();
    }
  }
  endRun();
  return Object.fromEntries([...ears].map(([source, ear]) => [source, ear.end()]));
}

class Ear {
  readonly #strip: Strip;
  readonly #input: AnalyserNode;
  readonly #samples = new Float32Array(2048);
  readonly #meter = new VoiceMeter();
  #loudest = 0;

  constructor(strip: Strip) {
    this.#strip = strip;
    this.#input = new AnalyserNode(strip.input.context, { fftSize: this.#samples.length });
    strip.input.connect(this.#input);
  }

  listen(): void {
    this.#input.getFloatTimeDomainData(this.#samples);
    this.#loudest = Math.max(this.#loudest, peakOf(this.#samples));
    this.#meter.take(this.#loudest, this.#strip.ground());
  }

  end(): HeardSource {
    try {
      this.#strip.input.disconnect(this.#input);
    } catch {
      // the source has gone meanwhile
    }
    return { loudest: decibels(this.#loudest), noise: this.#meter.levels.noise };
  }
}
