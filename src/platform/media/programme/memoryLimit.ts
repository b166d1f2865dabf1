import type { Programme } from "#platform/media/programme/programme.ts";
import { numberOf } from "#platform/media/programme/settingValues.ts";

/** Value of the programme: megabytes of free memory below which the machine counts as short of it. */
export const MEMORY_LIMIT = "memory-available-limit";

/** In bytes. */
export const memoryLimitOf = ({ values }: Programme): number =>
  numberOf(values[MEMORY_LIMIT], 500) * 1_048_576;
