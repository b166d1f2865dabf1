import { settings } from "#common/config/settings.ts";

/** Styles of a camera's colour-table filter; the index is the value of its `clut_id`. */
export const CLUT_STYLE_PRESETS = ["呼吸", "活力", "活泼", "静谧", "亮白", "邻家"].map(
  (label, position) => ({
    index: position + 1,
    label,
    img: `${settings.contentAddress}/picture/clut/${position + 1}.png`,
  }),
);
