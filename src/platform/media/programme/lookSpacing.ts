import type { Programme } from "#platform/media/programme/programme.ts";
import { numberOf } from "#platform/media/programme/settingValues.ts";

/** Value of the programme: how far its effects are lightened on a machine that cannot keep up; 0: not at all. */
export const VIDEO_LEVEL = "video-algorithm-level";

/** So many times longer a person is followed before he is looked at anew, which is what costs most. */
export const lookSpacingOf = ({ values }: Programme): number =>
  1 + Math.max(0, numberOf(values[VIDEO_LEVEL], 0)) / 4;
