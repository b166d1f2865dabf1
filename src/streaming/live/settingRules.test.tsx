/*
 * Feeds settings to the validators and compares their verdicts, at the edges of ranges and with
 * unknown keys.
 */
import { expect, test } from "vitest";

import {
  CAMERA_SCHEMA,
  CAPTURE_CARD_SCHEMA,
  validateAudioProcessSettings,
  validateSettings,
  validateVolumeSettings,
} from "#streaming/live/settingRules.ts";

/**
 * The spread gives the value a type that the validator's parameter accepts, which a bare object
 * has not.
 */
const camera = (settings: object) => validateSettings({ ...settings }, CAMERA_SCHEMA);
const card = (settings: object) => validateSettings({ ...settings }, CAPTURE_CARD_SCHEMA);

// The validators run while this table is built, so each test merely compares a verdict. One
// unknown key, loudness, fails a set whose volume is valid.
test.each([
  [validateVolumeSettings({ volume: 100, sync: -400, muted: false, monitoringType: 2 }), true],
  [validateVolumeSettings({ volume: 101 }), false],
  [validateVolumeSettings({ volume: 50, loudness: 3 }), false],
  [validateVolumeSettings({ constructor: 1 }), false],
  [validateAudioProcessSettings({ ANS_MODE: 3, AGC_TARGET_LEVEL: 9 }), true],
  [validateAudioProcessSettings({ ANS_ENABLE: "true" }), false],
  [camera({ resolution: "1920x1080", frame_interval: -1, video_format: 400 }), true],
  [camera({ resolution: "1920x1080; rm" }), false],
  [card({ channel_format: 8 }), true],
  [card({ channel_format: 7 }), false],
])("a setting from afar is taken only as what it may be (%#)", (found, expected) => {
  expect(found).toBe(expected);
});
