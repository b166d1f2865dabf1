/** Kinds of filter by the ids that scenes are stored with. */
export const CLUT_FILTER = "ovlive_clut_filter";
export const BEAUTY_FILTER = "qstbeauty_pyxo_filter";
/** The two filters that every camera has. */
export const CAMERA_FILTER_TYPES = [CLUT_FILTER, BEAUTY_FILTER] as const;

/** Image enhancement. */
export const PUHUI_FILTER = "puhui_filter";
export const GREEN_SCREEN_FILTER = "chroma_key_vizmo_filter_new";
export const BACKGROUND_BLUR_FILTER = "ovlive_blur_filter";
/** A colour table that the host chose as a file. */
export const LUT_FILTER = "clut_filter";
export const COLOR_KEY_FILTER = "color_key_filter";
export const CHROMA_KEY_FILTER = "chroma_key_filter";
/** Echo cancelling, noise suppression and gain control of a sound source. */
export const AEC_FILTER = "aec_filter";

/** The property of a filter that holds the chosen picture. */
export const IMAGE_PATH_PROPERTY = "image_path";
