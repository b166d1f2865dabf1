/*
 * Checks settings against schemas, tables that give each permitted key a predicate for its value.
 * Small makers build those predicates from ranges, lists or enum tables. validateSettings goes
 * through the entries, logs the first one that fails and answers false; it applies nothing itself.
 * Volume and audio processing have validators bound to their schemas, while the camera and capture
 * card schemas are exported for the caller to pass in.
 */
import { MonitoringType } from "#common/sound.ts";
import { VideoFormat } from "#common/sources.ts";
import { isValueOf } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  SpeakerLayout,
  DecklinkPixelFormat,
  VideoColorSpace,
  VideoRange,
} from "#streaming/live/captureCardFormats.ts";

/** Settings that the service may change from afar: which there are, and what each takes. */

type Rule = (value: unknown) => boolean;
type Schema = Readonly<Record<string, Rule>>;
type Settings = Readonly<Record<string, unknown>>;

const flag: Rule = (value) => typeof value === "boolean";
/**
 * Both bounds are included: number(0, 100) takes 100 and refuses 101. NaN fails even without
 * bounds, since its comparisons are false.
 */
const number =
  (least = -Infinity, most = Infinity): Rule =>
  (value) =>
    typeof value === "number" && value >= least && value <= most;
/**
 * Values are compared without conversion, so the text "2" does not pass where the number 2 is
 * listed.
 */
const oneOf =
  (...values: readonly unknown[]): Rule =>
  (value) =>
    values.includes(value);
const valueOf =
  (table: Parameters<typeof isValueOf>[0]): Rule =>
  (value) =>
    isValueOf(table, value);
/**
 * The anchors bind the whole text: "1920x1080" passes, and anything after the digits makes it
 * fail.
 */
const size: Rule = (value) => typeof value === "string" && /^\d+x\d+$/.test(value);

const AUDIO_PROCESS: Schema = {
  AGC_ADPTIVE: flag,
  AGC_COMPRESSION_DB: number(0, 30),
  AGC_ENABLE: flag,
  AGC_TARGET_LEVEL: number(0, 9),
  ANS_AI_ENABLE: flag,
  ANS_ENABLE: flag,
  ANS_MODE: oneOf(0, 1, 2, 3),
};
const VOLUME: Schema = {
  muted: flag,
  balance: number(0, 1),
  monitoringType: valueOf(MonitoringType),
  sync: number(-400, 1000),
  volume: number(0, 100),
};
export const CAMERA_SCHEMA: Schema = {
  color_range: oneOf("partial", "full"),
  color_space: oneOf("default", "709", "601"),
  brightness: number(1, 255),
  frame_interval: number(-1),
  max_resolution: size,
  resolution: size,
  min_frame_interval: number(0),
  video_data_min_gap: number(0),
  video_format: valueOf(VideoFormat),
};
export const CAPTURE_CARD_SCHEMA: Schema = {
  mode_id: number(),
  pixel_format: valueOf(DecklinkPixelFormat),
  color_space: valueOf(VideoColorSpace),
  color_range: valueOf(VideoRange),
  channel_format: valueOf(SpeakerLayout),
  buffering: flag,
  deactivate_wns: flag,
};

/** Whether all of them may be taken over: one that may not spoils the rest. */
export function validateSettings(settings: Settings, schema: Schema): boolean {
  for (const [key, value] of Object.entries(settings)) {
    // Own keys only. A plain lookup of "constructor" would find the inherited function, and its
    // truthy result would let the value through.
    if (!Object.hasOwn(schema, key)) {
      rendererLogger.error(`[Validation Error] Unsupported key: ${key}`);
      return false;
    }
    if (!schema[key]?.(value)) {
      rendererLogger.error(`[Validation Error] Invalid value for ${key}: ${String(value)}`);
      return false;
    }
  }
  // Keys that are absent are not asked for, so an empty object passes as well.
  return true;
}

export const validateVolumeSettings = (settings: Settings) => validateSettings(settings, VOLUME);
export const validateAudioProcessSettings = (settings: Settings) =>
  validateSettings(settings, AUDIO_PROCESS);
