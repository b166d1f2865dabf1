/** For tests: those of the tones that can be heard in it. */
export const tonesIn = (samples: ArrayLike<number>, tones: readonly number[], rate: number) =>
  tones.filter((tone) => strength(samples, tone, rate) > 0.05);

function strength(samples: ArrayLike<number>, tone: number, rate: number): number {
  let [real, imaginary] = [0, 0];
  for (let at = 0; at < samples.length; at++) {
    const angle = (2 * Math.PI * tone * at) / rate;
    real += samples[at]! * Math.cos(angle);
    imaginary += samples[at]! * Math.sin(angle);
  }
  return (2 * Math.hypot(real, imaginary)) / samples.length;
}
