import { expect, test } from "vitest";

import { DiagnosisItem, DiagnosisTipType } from "#common/diagnosis.ts";
import { SourceType } from "#common/sources.ts";
import { checks } from "#platform/media/main/diagnosis/checks.ts";
import type { Measured } from "#platform/media/main/diagnosis/measured.ts";
import { newSource } from "#platform/media/programme/programme.ts";
import type { HeardSource } from "#platform/media/protocol.ts";

test.each<[string, HeardSource | undefined, boolean]>([
  ["no microphone at all", undefined, true],
  ["nothing but zeros", { loudest: -100, noise: -100 }, true],
  ["a quiet room", { loudest: -70, noise: -75 }, false],
])("%s", async (_, heard, isFound) => {
  const microphone = newSource("microphone", SourceType.AUDIO_INPUT, "麦克风");
  const measured = {
    microphones: [microphone],
    heard: async () => ({ ...(heard && { microphone: heard }) }),
  };
  const found = await checks[DiagnosisItem.AUDIO_NO_SOUND](measured as unknown as Measured);
  expect(found?.map(({ tipType }) => tipType)).toEqual(
    isFound ? [DiagnosisTipType.AUDIO_NO_SOUND] : [],
  );
});
