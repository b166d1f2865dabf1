import { AEC_FILTER } from "#common/filters.ts";
import { allRead, type HostValues } from "#common/filterSettings.ts";
import type { Filter } from "#platform/media/programme/programme.ts";
import { isOn } from "#platform/media/programme/settingValues.ts";

/** What is done to a source's sound before it is mixed. */
export interface SoundCare {
  /** Share of the sound that goes through the noise suppression, 0 to 1. */
  readonly noise: number;
  /** In dB. */
  readonly gain: number;
  /** The gain follows the voice by itself. */
  readonly isLevelled: boolean;
}
export const plainCare: SoundCare = { noise: 0, gain: 0, isLevelled: false };

/** By the level that a host chooses: some 8 and 14 dB less noise, then all that can be taken away. */
const SHARES = [0, 0.6, 0.8, 1];
const MOST_GAIN = 30;

const amount = (value: unknown) => Math.round(Number(value ?? 0)) || 0;

/** As the source's sound filter is set; a source without one is left alone. */
export function careOf(filters: readonly Filter[]): SoundCare {
  const filter = filters.find(({ type }) => type === AEC_FILTER);
  if (!filter) return plainCare;
  const settings: HostValues<typeof AEC_FILTER> = filter.settings;
  const { ANS_ENABLE, ANS_MODE, ANS_AI_ENABLE, AGC_ADPTIVE, AGC_COMPRESSION_DB, ...rest } =
    settings;
  allRead(rest);
  const level = Math.min(SHARES.length - 1, Math.max(0, amount(ANS_MODE)));
  const isLevelled = isOn(AGC_ADPTIVE);
  const gain = amount(AGC_COMPRESSION_DB);
  return {
    noise: isOn(ANS_AI_ENABLE) ? 1 : isOn(ANS_ENABLE ?? true) ? SHARES[level]! : 0,
    gain: isLevelled ? 0 : Math.min(MOST_GAIN, Math.max(0, gain)),
    isLevelled,
  };
}
