import { Beauty } from "#platform/media/engine/filters/beauty.ts";
import { Blur } from "#platform/media/engine/filters/blur.ts";
import { ColourTable } from "#platform/media/engine/filters/colourTable.ts";
import type { Effect } from "#platform/media/engine/filters/effect.ts";
import { ColourEnhancement, Enhancement } from "#platform/media/engine/filters/enhancement.ts";
import { Keying } from "#platform/media/engine/filters/keying.ts";
import { greenScreenPlan, plainKeyPlan } from "#platform/media/engine/filters/keyPlans.ts";

/**
 * The filters that change a picture, by type. `onChange` is called when an effect looks different
 * without new settings, because a file has arrived for instance. Filters that are not listed keep
 * their settings and leave the picture alone.
 */
export const effects: Partial<Record<string, (onChange: () => void) => Effect>> = {
  qstbeauty_pyxo_filter: (onChange) => new Beauty(onChange),
  ovlive_clut_filter: (onChange) => new ColourTable(onChange, true),
  clut_filter: (onChange) => new ColourTable(onChange, false),
  chroma_key_vizmo_filter_new: () => new Keying(greenScreenPlan),
  chroma_key_vizmo_filter: () => new Keying(greenScreenPlan),
  chroma_key_filter: () => new Keying(plainKeyPlan("screen")),
  color_key_filter: () => new Keying(plainKeyPlan("colour")),
  ovlive_blur_filter: () => new Blur(),
  puhui_filter: () => new Enhancement(),
  color_filter: () => new ColourEnhancement(),
};
