import type { Effect } from "#platform/media/engine/filters/effect.ts";

/**
 * The filters that change a picture, by type. `onChange` is called when an effect looks different
 * without new settings, because a file has arrived for instance. Filters that are not listed keep
 * their settings and leave the picture alone.
 */
export const effects: Partial<Record<string, (onChange: () => void) => Effect>> = {};
