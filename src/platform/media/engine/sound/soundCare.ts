import { AEC_FILTER } from "#common/filters.ts";
import { AudioSettingName } from "#platform/media/programme/audioSettingName.ts";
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

/** As the source's sound filter is set; a source without one is left alone. */
export function careOf(filters: readonly Filter[]): SoundCare {
  const settings = filters.find(({ type }) => type === AEC_FILTER)?.settings;
  if (!settings) return plainCare;
  const amount = (name: string) => Math.round(Number(settings[name] ?? 0)) || 0;
  const level = Math.min(SHARES.length - 1, Math.max(0, amount(AudioSettingName.ANS_MODE_NAME)));
  const isSuppressed = isOn(settings[AudioSettingName.ANS_ENABLE_NAME] ?? true);
  const isLevelled = isOn(settings[AudioSettingName.AGC_ADPTIVE_NAME]);
  const gain = amount(AudioSettingName.AGC_COMPRESSION_DB_NAME);
  return {
    noise: isOn(settings[AudioSettingName.ANS_AI_ENABLE_NAME])
      ? 1
      : isSuppressed
        ? SHARES[level]!
        : 0,
    gain: isLevelled ? 0 : Math.min(MOST_GAIN, Math.max(0, gain)),
    isLevelled,
  };
}
