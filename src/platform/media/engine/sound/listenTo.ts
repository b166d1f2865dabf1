import type { Mixer } from "#platform/media/engine/sound/mixer.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { HeardSource } from "#platform/media/protocol.ts";

const EVERY = 50;
const SILENCE = -100;

/** How loud everything is that comes into the mix, over so many milliseconds, whether or not viewers hear it. */
export async function listenTo(mixer: Mixer, time: number): Promise<Record<Uuid, HeardSource>> {
  const endRun = mixer.run();
  const meters = [...mixer.inputs()].map(([source, input]) => {
    const meter = new AnalyserNode(input.context, { fftSize: 2048 });
    input.connect(meter);
    const end = () => {
      try {
        input.disconnect(meter);
      } catch {
        // the source has gone meanwhile
      }
    };
    return { source, meter, end, peaks: [] as number[] };
  });
  const samples = new Float32Array(2048);
  for (let passed = 0; passed < time; passed += EVERY) {
    await new Promise((resolve) => setTimeout(resolve, EVERY));
    for (const { meter, peaks } of meters) {
      meter.getFloatTimeDomainData(samples);
      let peak = 0;
      for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
      peaks.push(peak);
    }
  }
  endRun();
  return Object.fromEntries(
    meters.map(({ source, peaks, end }) => {
      end();
      const sorted = peaks.toSorted((one, other) => one - other);
      const ground = sorted[Math.floor(sorted.length / 10)] ?? 0;
      return [source, { loudest: decibels(sorted.at(-1) ?? 0), ground: decibels(ground) }];
    }),
  );
}

const decibels = (peak: number) => Math.max(SILENCE, 20 * Math.log10(peak || 1e-9));
