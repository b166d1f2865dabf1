/** Kinds of filter by the ids that scenes are stored with. */
export const CLUT_FILTER = "ovlive_clut_filter";
export const BEAUTY_FILTER = "qstbeauty_pyxo_filter";
/** The two filters that every camera has. */
export const CAMERA_FILTER_TYPES = [CLUT_FILTER, BEAUTY_FILTER] as const;

/** Image enhancement. */
export const PUHUI_FILTER = "puhui_filter";
export const COLOR_ENHANCE_FILTER = "color_filter";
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

/** Actions of the green-screen filter, as its callback names them. */
export const FilterAction = {
  AUTO_ADJUST: 200,
  CAMERA_DEFAULT_FILTERS: 201,
} as const;
export type FilterAction = (typeof FilterAction)[keyof typeof FilterAction];

/** What a filter or source editor asks the workbench to do with one of a source's filters. */
export const FilterListAction = {
  DELETE: 0,
  TOGGLE_VISIBLE: 1,
  MOVE_UP: 2,
  MOVE_DOWN: 3,
  INIT: 4,
  UPDATE: 5,
} as const;
export type FilterListAction = (typeof FilterListAction)[keyof typeof FilterListAction];

/** How an editor shows a setting of a filter. */
export const FilterShowType = {
  /** One value. */
  NORMAL: 0,
  /** A value and a choice among variants. */
  LIST_CHOICE: 1,
  LIMIT_CAMERA: "camera",
  LIMIT_LVJING: "lvjing",
} as const;
export type FilterShowType = (typeof FilterShowType)[keyof typeof FilterShowType];

/**
 * Screen type of the green-screen filter; the settings of BLUE and OTHER carry the prefixes "1_"
 * and "2_".
 */
export const GreenScreenKind = {
  GREEN: 0,
  BLUE: 1,
  OTHER: 2,
} as const;
export type GreenScreenKind = (typeof GreenScreenKind)[keyof typeof GreenScreenKind];

/** Colour type of a green-screen setting (default green). */
export const ChromaColor = {
  green: "0",
  blue: "1",
  red: "2",
  custom: "3",
} as const;
export type ChromaColor = (typeof ChromaColor)[keyof typeof ChromaColor];

/** The colour that a green-screen filter takes out. */
export const GreenScreenColor = {
  GREEN: "green",
  BLUE: "blue",
  OTHER: "other",
} as const;
export type GreenScreenColor = (typeof GreenScreenColor)[keyof typeof GreenScreenColor];
