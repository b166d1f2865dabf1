import type {
  AEC_FILTER,
  BACKGROUND_BLUR_FILTER,
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_ENHANCE_FILTER,
  COLOR_KEY_FILTER,
  GREEN_SCREEN_FILTER,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";
import type { LEG_WAYS, MAKEUP_KEYS } from "#common/looks.ts";

/**
 * Everything that a host can set of each kind of filter, by the names that the engine, editors and stored
 * scenes use. All of it is read: the engine's effects end their reading with `allRead`, so that a setting
 * without a reader does not compile, and editors are offered nothing else. Strengths go from 0 to 1.
 */
export interface HostSettings {
  [BEAUTY_FILTER]: SkinSettings &
    FaceSettings &
    BodySettings &
    LookSettings &
    MakeupPartSettings &
    PropSettings;
  [CLUT_FILTER]: ColourTableSettings & {
    is_open_clut: boolean;
    /** One of the looks that are built in, from 1; 0 for none. */
    clut_id: number;
  };
  [LUT_FILTER]: ColourTableSettings;
  [PUHUI_FILTER]: { isOpenVideoEnhance: boolean; mVideoEnhance: number };
  [COLOR_ENHANCE_FILTER]: { isOpenColorEnhance: boolean; mColorEnhance: number };
  [GREEN_SCREEN_FILTER]: ScreenSettings & ClothsSettings & EdgeSettings & DrawnSettings;
  [CHROMA_KEY_FILTER]: KeySettings & { spill: number };
  [COLOR_KEY_FILTER]: KeySettings;
  [BACKGROUND_BLUR_FILTER]: { blur: number };
  [AEC_FILTER]: VoiceSettings;
}

export interface SkinSettings {
  isOpenSkinBeauty: boolean;
  isOpenBrightEnhance: boolean;
  uniAlpha: number;
  uniAlphaType: number;
  blurAlpha: number;
  blurAlphaType: number;
  resolution: number;
}

/** What moves parts of a face. */
export type FaceShape =
  | "ThinFace"
  | "LongFace"
  | "CutFace"
  | "CutCheek"
  | "ThinMandible"
  | "HigherJaw"
  | "VFace"
  | "Calvaria"
  | "ForeHead"
  | "Philtrum"
  | "BigEye"
  | "Canthus"
  | "EyeHeight"
  | "LowEyelid"
  | "Pupil"
  | "InnerCanthus"
  | "OuterCanthus"
  | "EyeBrowHeight"
  | "EyeBrowThick"
  | "ThinNose"
  | "LongNose"
  | "Nosewing"
  | "NoseBridge"
  | "Nasal"
  | "NoseAll"
  | "NoseTip"
  | "MouthSize"
  | "Lip"
  | "SmileMouth";
/** What changes light on a face and moves nothing. */
export type FaceLight = "pouch" | "brightEyes" | "nasolabialFolds" | "whitenTeeth";

export type FaceSettings = { isOpenFaceShape: boolean } & Record<FaceShape | FaceLight, number>;

export type Slimming = "ThinWaist" | "ThinBody" | "OneStepBeauty";
/** How legs are made longer. */
type LegWay = (typeof LEG_WAYS)[keyof typeof LEG_WAYS];

export type BodySettings = { isOpenBeautyBody: boolean } & Record<Slimming | "SmallHead", number> &
  LegSettings;
export type LegSettings = {
  /** Without the choice of ways. */
  LongLeg: number;
  LongLegType: number;
  /** Where legs begin that are made longer by hand, as a part of the picture's height. */
  "isOpenBeautyBody_LongLeg_ManualLongLeg.start_factor": number;
  /** JSON text of the areas that the host has drawn. */
  SegmentlongLegInfo: string;
} & Record<`isOpenBeautyBody_LongLeg_${LegWay}`, number>;

export type MakeupPart = (typeof MAKEUP_KEYS)[keyof typeof MAKEUP_KEYS];

export interface LookSettings {
  isEnableMakeUp: boolean;
  isRemoveMakeUpMaterial: boolean;
  /** 0: a whole look, 1: part by part. */
  makeUpType: number;
  MakeUpMaterialPath: string;
  makeupFactor: number;
  /** Of the whole look's colours. */
  lutFactor: number;
}
export type MakeupPartSettings = Record<`${MakeupPart}MaterialPath`, string> &
  Record<`${MakeupPart}Factor`, number>;

export interface PropSettings {
  /** The folder of what the host wears. */
  mediaAIPath: string;
}

export interface ColourTableSettings {
  image_path: string;
  clut_amount: number;
}

/** Each kind of cloth has its own: green without a prefix, blue "1_", others "2_". */
export type ClothPrefix = "" | "1_" | "2_";
export interface ClothSettings {
  similarity: number;
  smoothness: number;
  spill: number;
  deshadow: number;
  corrosionintensity: number;
  yellow_protect: boolean;
  face_protect: boolean;
}
export type Side = "left" | "right" | "top" | "bottom";

export type ClothsSettings = {
  [Name in keyof ClothSettings as `${ClothPrefix}${Name}`]: ClothSettings[Name];
};

export interface ScreenSettings {
  is_open: boolean;
  /** A `GreenScreenKind`. */
  screen_type: number;
  color_r: number;
  color_g: number;
  color_b: number;
}
/** Only within the first four edges something is taken away, and nothing within the others. */
export type EdgeSettings = Record<`${"mask" | "unmask"}_region_${Side}`, number>;
export interface DrawnSettings {
  is_open_unmask: boolean;
  /** JSON text of what the host has drawn around people and goods. */
  unmask_regions: string;
}

export interface KeySettings {
  key_color_type: string;
  key_color: number;
  similarity: number;
  smoothness: number;
}

/** What is done to a voice before it is mixed. */
export interface VoiceSettings {
  ANS_ENABLE: boolean;
  ANS_MODE: number;
  ANS_AI_ENABLE: boolean;
  AGC_ADPTIVE: boolean;
  AGC_COMPRESSION_DB: number;
}

/** What windows and reports look up among a filter's properties; it changes no picture or sound. */
interface WindowSettings {
  [BEAUTY_FILTER]: Record<`${"MakeUp" | MakeupPart}MaterialID`, string> & {
    /** There is one way. */
    thinFaceType: number;
  };
  /** A `ChromaColor`. */
  [GREEN_SCREEN_FILTER]: { color_type: string };
  /** Its properties are read by position: these hold places among them. */
  [AEC_FILTER]: {
    AUDIO_MODE: number;
    DUMP_ENABLE: boolean;
    AEC_ENABLE: boolean;
    AEC_MODE: number;
    AEC_DELAY: number;
    AGC_ENABLE: boolean;
    AGC_TARGET_LEVEL: number;
    SOURCE_TYPE: number;
  };
}

interface Plainable {
  /** What the filter was like before goods were shown in their own colours. */
  beforeProducts: object | null;
}

/** What the program keeps with a filter or tells it, and offers nobody. */
interface KeptSettings {
  [BEAUTY_FILTER]: Plainable & {
    mediaAIVersion: string;
    uploadFrame: number;
    userInfo: string;
    isInitSettings: boolean;
    isEnableOpencl: boolean;
    app_info: string;
    channel_id: unknown;
    feed_id: unknown;
    isEnableVizmoLog: boolean;
    pyxoSnapShotCount: number;
    pyxoSnapShotTaskInfo: unknown;
    is_open_clut: boolean;
  };
  [CLUT_FILTER]: Plainable;
  [LUT_FILTER]: Plainable;
  [PUHUI_FILTER]: { enableLocalBuffing: boolean };
  /** The filter answers when one of these is raised. */
  [GREEN_SCREEN_FILTER]: { auto_adjust: number; camera_snapshot: number };
}

export type FilterType = keyof HostSettings;
/** Any, while it is known only at run time. */
export type KindOf<Type extends string> = Type extends FilterType ? Type : FilterType;

type Of<Table, Type> = Type extends keyof Table ? Table[Type] : unknown;
type Offered<Type extends FilterType> = HostSettings[Type] & Of<WindowSettings, Type>;

/** What stands among a filter's properties. */
export type OfferedSetting<Type extends FilterType> = Extract<keyof Offered<Type>, string>;

/** What can be changed of a filter. */
export type FilterSettings<Type extends FilterType = FilterType> = Type extends FilterType
  ? Readonly<Partial<Offered<Type> & Of<KeptSettings, Type>>>
  : never;
export type FilterSetting<Type extends FilterType = FilterType> = Type extends FilterType
  ? Extract<keyof FilterSettings<Type>, string>
  : never;

/** As they are read: stores, services and editors may have written anything. */
export type SettingValues<Settings> = { readonly [Name in keyof Settings]?: unknown };
export type HostValues<Type extends FilterType> = SettingValues<HostSettings[Type]>;

/** Stands where settings have been read: what is left of them has no reader, and does not compile. */
export function allRead(_rest: Readonly<Record<string, never>>): void {}
