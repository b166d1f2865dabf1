import { expect, test } from "vitest";

import { careOf } from "#platform/media/engine/sound/soundCare.ts";
import { VoiceLeveller } from "#platform/media/engine/sound/voiceLeveller.ts";
import type { Filter } from "#platform/media/programme/programme.ts";

test.each([
  ["nothing set", {}, { noise: 0, gain: 0, isLevelled: false }],
  ["the strongest level", { ANS_MODE: 3 }, { noise: 1, gain: 0, isLevelled: false }],
  ["the clever one wins", { ANS_MODE: 0, ANS_AI_ENABLE: true }, { noise: 1 }],
  ["switched off from afar", { ANS_MODE: 3, ANS_ENABLE: false }, { noise: 0 }],
  ["a gain by hand", { AGC_COMPRESSION_DB: 12 }, { gain: 12 }],
  ["no gain by hand beside its own", { AGC_COMPRESSION_DB: 12, AGC_ADPTIVE: true }, { gain: 0 }],
  ["a value out of range", { AGC_COMPRESSION_DB: 90, ANS_MODE: 7 }, { gain: 30, noise: 1 }],
])("%s", (_, settings, care) => {
  expect(careOf([{ type: "aec_filter", settings } as unknown as Filter])).toMatchObject(care);
});

test("a quiet voice is raised, a loud one lowered, and a pause changes nothing", () => {
  const leveller = new VoiceLeveller();
  const speak = (loudness: number, seconds: number) => {
    for (let look = 0; look < seconds * 20; look++) leveller.next(loudness);
    return Math.round(leveller.gain);
  };
  expect(speak(-32, 10)).toBe(12);
  expect(speak(-70, 60)).toBe(12);
  expect(speak(-12, 2)).toBe(-8);
});
