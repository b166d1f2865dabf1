/*
 * Lists, for each type of filter, the settings it offers, with label, default and range. The lists
 * are built once, when the module loads, partly from the tables in `looks.ts` and partly by
 * joining prefixes and part names, so a new entry in such a table brings its properties along
 * without a change here. They end up in one table by filter type, and `filterProperties` is the
 * only way in from outside. Names and choice values are what settings are kept under, while the
 * Chinese texts are only labels.
 */
import {
  AEC_FILTER,
  BACKGROUND_BLUR_FILTER,
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_ENHANCE_FILTER,
  COLOR_KEY_FILTER,
  GREEN_SCREEN_FILTER,
  IMAGE_PATH_PROPERTY,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";
import type { FilterType, OfferedSetting } from "#common/filterSettings.ts";
import {
  BODY_BEAUTY_ITEMS,
  FACE_BEAUTY_ITEMS,
  CLUT_STYLE_PRESETS,
  LEG_START,
  LEG_WAY_PREFIX,
  LEG_WAYS,
  MAKEUP_KEYS,
} from "#common/looks.ts";
import { PropertyType } from "#common/sources.ts";
import {
  choice,
  flag,
  fraction,
  free,
  type Property,
  text,
  whole,
} from "#platform/media/client/property.ts";
import { AudioSettingName } from "#platform/media/programme/audioSettingName.ts";

/** Nothing else is offered than what has a reader. */
type Offers<Type extends FilterType> = readonly Property<OfferedSetting<Type>>[];

/**
 * Shared by both lookup-table filters, CLUT and LUT; a change here reaches both.
 */
const picture = free(PropertyType.PATH, IMAGE_PATH_PROPERTY, "路径", "");
/**
 * Spread at the head of the colour key and the chroma key, so both begin with the same two
 * properties. The defaults belong together: type "green" and the colour 0x00ff00. Green sits in
 * the middle byte, so this number means the same whether red or blue comes first; another default
 * would depend on that order.
 */
const keyColour = [
  choice("key_color_type", "关键颜色类型", "green", [
    ["green", "绿色"],
    ["blue", "蓝色"],
    ["magenta", "品红"],
    ["custom", "自定义颜色"],
  ]),
  free(PropertyType.COLOR, "key_color", "关键颜色", 0x00_ff_00),
];

/**
 * The table groups its items; the groups are joined here in their order, since each item becomes a
 * slider of its own whatever its group.
 */
const faceItems = Object.values(FACE_BEAUTY_ITEMS).flat();
/**
 * One range for all face, body and leg strengths: 0 leaves the picture as it is by default, 1 is
 * the top. Sliders that start elsewhere, such as the makeup factors at 0.7, state their own.
 */
const strength = { value: 0, max: 1 };

/** Everything of a face or body, off and at rest. */
const beauty: Offers<typeof BEAUTY_FILTER> = [
  flag("isOpenSkinBeauty", "美颜"),
  flag("isOpenFaceShape", "美型"),
  flag("isOpenBeautyBody", "美体"),
  flag("isOpenBrightEnhance", "亮度增稳"),
  flag("isEnableMakeUp", "美妆"),
  flag("isRemoveMakeUpMaterial", "移除美妆素材"),
  ...faceItems.map(({ label, propertyName }) => fraction(propertyName, label, strength)),
  variants("uniAlphaType", "美白类型", ["普通", "肤色"]),
  variants("blurAlphaType", "磨皮类型", ["普通", "肤色", "AI"]),
  variants("thinFaceType", "瘦脸类型", ["自然"]),
  ...BODY_BEAUTY_ITEMS.map(({ data }) => fraction(data.propertyName, data.label, strength)),
  choice(
    "LongLegType",
    "长腿类型",
    0,
    Object.values(LEG_WAYS).map((way, value) => [value, way]),
  ),
  ...Object.values(LEG_WAYS).map((way) => fraction(`${LEG_WAY_PREFIX}${way}`, way, strength)),
  fraction(LEG_START, "起始位置", { value: 0.5, max: 1 }),
  text("SegmentlongLegInfo", "分段拉腿"),
  whole("makeUpType", "美妆类型", { value: 0, max: 1 }),
  ...(["MakeUp", ...Object.values(MAKEUP_KEYS)] as const).flatMap((part) => [
    text(`${part}MaterialID`, part),
    text(`${part}MaterialPath`, part),
  ]),
  fraction("makeupFactor", "美妆", { value: 0.7, max: 1 }),
  fraction("lutFactor", "滤镜", { value: 0.7, max: 1 }),
  ...Object.values(MAKEUP_KEYS).map((part) =>
    fraction(`${part}Factor`, part, { value: 0.7, max: 1 }),
  ),
  text("mediaAIPath", "道具"),
];

/**
 * A choice whose values are the positions of its labels: ["普通", "肤色", "AI"] gives 0, 1 and 2, with
 * 0 as the default. New labels therefore go at the end; one put in between would shift the numbers
 * of those after it. `Name` keeps the literal name, so that the list's type can check it against
 * the settings that the filter offers. It has to stay a function declaration: `beauty` calls it
 * further up while the module loads, where a `const` would not be set yet.
 */
function variants<Name extends string>(
  name: Name,
  desc: string,
  names: readonly string[],
): Property<Name> {
  // `map` hands over label then position, but `choice` takes the value first, so each pair is
  // turned round.
  return choice(
    name,
    desc,
    0,
    names.map((label, value) => [value, label]),
  );
}

/** Each kind of screen has its own set: green without a prefix, blue "1_", others "2_". */
const greenScreen: Offers<typeof GREEN_SCREEN_FILTER> = [
  flag("is_open", "绿幕"),
  whole("screen_type", "幕布类型", { value: 0, max: 2 }),
  text("color_type", "颜色类型", "0"),
  fraction("color_r", "红", { value: 0, max: 1 }),
  fraction("color_g", "绿", { value: 1, max: 1 }),
  fraction("color_b", "蓝", { value: 0, max: 1 }),
  ...(["", "1_", "2_"] as const).flatMap((prefix) => [
    whole(`${prefix}similarity`, "相似度", { value: 400, max: 1000 }),
    whole(`${prefix}smoothness`, "平滑度", { value: 80, max: 1000 }),
    whole(`${prefix}spill`, "灰度比例", { value: 100, max: 1000 }),
    whole(`${prefix}deshadow`, "去阴影", { value: 0, max: 1000 }),
    whole(`${prefix}corrosionintensity`, "边缘消除强度", { value: 0, max: 3 }),
    flag(`${prefix}yellow_protect`, "使用黄绿色保护功能"),
    flag(`${prefix}face_protect`, "人脸保护"),
  ]),
  ...(["mask_region", "unmask_region"] as const).flatMap((region) =>
    (["left", "right", "top", "bottom"] as const).map((side) =>
      fraction(`${region}_${side}`, region, { value: 0, max: 1 }),
    ),
  ),
  flag("is_open_unmask", "保护区域"),
  text("unmask_regions", "保护区域", "[]"),
];

/** Read by position: the order is that of `AudioSettingIndex`. */
const soundCare: Offers<typeof AEC_FILTER> = [
  whole(AudioSettingName.AUDIO_MODE_NAME, "音频模式", { value: 0, max: 1 }),
  flag(AudioSettingName.DUMP_ENABLE_NAME, "保存音频数据"),
  flag(AudioSettingName.AEC_ENABLE_NAME, "回声消除"),
  whole(AudioSettingName.AEC_MODE_NAME, "回声消除模式", { value: 0, max: 3 }),
  whole(AudioSettingName.AEC_DELAY_NAME, "回声延迟", { value: 0, max: 500 }),
  flag(AudioSettingName.ANS_ENABLE_NAME, "噪音抑制", true),
  whole(AudioSettingName.ANS_MODE_NAME, "噪音抑制强度", { value: 0, max: 3 }),
  flag(AudioSettingName.AGC_ENABLE_NAME, "自动增益"),
  whole(AudioSettingName.AGC_COMPRESSION_DB_NAME, "增益强度", { value: 0, max: 30 }),
  flag(AudioSettingName.AGC_ADPTIVE_NAME, "自适应增益"),
  whole(AudioSettingName.AGC_TARGET_LEVEL_NAME, "目标电平", { value: 3, max: 9 }),
  whole(AudioSettingName.SOURCE_TYPE_NAME, "音源类型", { value: 0, max: 3 }),
  flag(AudioSettingName.ANS_AI_ENABLE_NAME, "AI降噪"),
];

/**
 * The mapped type demands an entry for every `FilterType` and lets each list name only settings of
 * its own filter, so a new type does not compile until it is added here. The same name may have
 * other defaults elsewhere: `similarity` starts at 80 for the colour key and at 400 for the chroma
 * key. The top of `clut_id` follows the number of presets: with 12 of them it would be 12.
 */
const properties: { readonly [Type in FilterType]: Offers<Type> } = {
  [BEAUTY_FILTER]: beauty,
  [GREEN_SCREEN_FILTER]: greenScreen,
  [AEC_FILTER]: soundCare,
  [CLUT_FILTER]: [
    flag("is_open_clut", "滤镜"),
    picture,
    fraction("clut_amount", "强度", { value: 1, max: 1 }),
    whole("clut_id", "风格", { value: 0, min: 0, max: CLUT_STYLE_PRESETS.length }),
  ],
  [LUT_FILTER]: [picture, fraction("clut_amount", "强度", { value: 1, max: 1 })],
  [PUHUI_FILTER]: [
    flag("isOpenVideoEnhance", "画质增强"),
    fraction("mVideoEnhance", "Puhui.Strength", { value: 0.3, min: 0.01, max: 1 }),
  ],
  [BACKGROUND_BLUR_FILTER]: [whole("blur", "模糊强度", { value: 20, max: 100 })],
  [COLOR_KEY_FILTER]: [
    ...keyColour,
    whole("similarity", "相似度", { value: 80, min: 1, max: 1000 }),
    whole("smoothness", "平滑度", { value: 50, min: 1, max: 1000 }),
  ],
  [CHROMA_KEY_FILTER]: [
    ...keyColour,
    whole("similarity", "相似度", { value: 400, min: 1, max: 1000 }),
    whole("smoothness", "平滑度", { value: 80, min: 1, max: 1000 }),
    whole("spill", "主色溢出减少", { value: 100, min: 1, max: 1000 }),
  ],
  [COLOR_ENHANCE_FILTER]: [
    flag("isOpenColorEnhance", "色彩增强"),
    fraction("mColorEnhance", "色彩增强强度", { value: 0.5, max: 1 }),
  ],
};

/**
 * Takes any string, as callers may ask about a type that is not in the table; that gives an empty
 * list and no error. For a known type it hands out the table's own list, the same one at each
 * call, hence readonly.
 */
export function filterProperties(type: string): readonly Property[] {
  return isFilterType(type) ? properties[type] : [];
}

/**
 * Looks only at the table's own keys. With `in`, a name such as "toString" would pass as a filter
 * type and yield an inherited function instead of a list.
 */
const isFilterType = (type: string): type is FilterType => Object.hasOwn(properties, type);
