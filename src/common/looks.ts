import { colourLooks } from "#common/colourLooks.ts";
import { FilterShowType } from "#common/filters.ts";
import type {
  FaceLight,
  FaceShape,
  MakeupPart,
  MakeupPartSettings,
  SkinSettings,
  Slimming,
} from "#common/filterSettings.ts";
import { settings } from "#common/settings.ts";

/** One thing of a face or body that the camera editor changes. */
export interface BeautyItem<Name extends string = string, Variant extends string = string> {
  label: string;
  /** The property of the beauty filter that holds its strength. */
  propertyName: Name;
  type: number;
  /** The property that holds the chosen variant. */
  subTypeField?: Variant | undefined;
  image: string;
  /** The picture of the chosen item. */
  checked: string;
}

type FaceItem =
  | Extract<keyof SkinSettings, "uniAlpha" | "blurAlpha" | "resolution">
  | FaceShape
  | FaceLight;
type FaceVariant = "uniAlphaType" | "blurAlphaType" | "thinFaceType";
type BodyItem = Slimming | "SmallHead" | "LongLeg";

/** Groups of the beauty editor, used when the remote configuration gives none. */
export const FACE_BEAUTY_ITEMS: Readonly<
  Record<string, readonly BeautyItem<FaceItem, FaceVariant>[]>
> = {
  基础: [
    item("美白", "uniAlpha", "uniAlphaType"),
    item("磨皮", "blurAlpha", "blurAlphaType"),
    item("清晰", "resolution"),
  ],
  脸型: [
    item("瘦脸", "ThinFace", "thinFaceType"),
    item("小脸", "LongFace"),
    item("窄脸", "CutFace"),
    item("瘦颧骨", "CutCheek"),
    item("瘦下颌骨", "ThinMandible"),
    item("下巴", "HigherJaw"),
    item("V脸", "VFace"),
    item("高颅顶", "Calvaria"),
    item("额头", "ForeHead"),
    item("缩人中", "Philtrum"),
  ],
  五官: [
    item("大眼", "BigEye"),
    item("眼距", "Canthus"),
    item("眼上下", "EyeHeight"),
    item("眼睑下至", "LowEyelid"),
    item("瞳孔", "Pupil"),
    item("内眼角", "InnerCanthus"),
    item("外眼角", "OuterCanthus"),
    item("黑眼圈", "pouch"),
    item("亮眼", "brightEyes"),
    item("眉毛高低", "EyeBrowHeight"),
    item("眉毛粗细", "EyeBrowThick"),
    item("瘦鼻", "ThinNose"),
    item("长鼻", "LongNose"),
    item("鼻翼", "Nosewing"),
    item("鼻梁", "NoseBridge"),
    item("山根", "Nasal"),
    item("鼻综合", "NoseAll"),
    item("鼻尖", "NoseTip"),
    item("法令纹", "nasolabialFolds"),
    item("嘴型", "MouthSize"),
    item("丰唇", "Lip"),
    item("微笑唇", "SmileMouth"),
    item("白牙", "whitenTeeth"),
  ],
};

/** The body-shaping editor's items, used when the remote configuration gives none. */
export const BODY_BEAUTY_ITEMS: readonly {
  data: BeautyItem<BodyItem>;
  children: readonly never[];
}[] = [
  item("一键美体", "OneStepBeauty"),
  item("小头", "SmallHead"),
  { ...item("长腿", "LongLeg"), type: FilterShowType.LIST_CHOICE },
  item("瘦身", "ThinBody"),
  item("瘦腰", "ThinWaist"),
].map((data) => ({ data, children: [] }));

function item<Name extends string, Variant extends string>(
  label: string,
  propertyName: Name,
  subTypeField?: Variant,
): BeautyItem<Name, Variant> {
  const picture = `${settings.contentAddress}/picture/beauty/${propertyName}`;
  return {
    label,
    propertyName,
    type: subTypeField ? FilterShowType.LIST_CHOICE : FilterShowType.NORMAL,
    ...(subTypeField && { subTypeField }),
    image: `${picture}.png`,
    checked: `${picture}-checked.png`,
  };
}

/** Makeup categories as the host reads them, and the names that their settings begin with. */
export const MAKEUP_KEYS = {
  口红: "Lipstick",
  眉毛: "Eyebrow",
  高光: "Highlight",
  腮红: "Blush",
} as const;

type PlainMakeup = MakeupPartSettings & Record<`${MakeupPart}MaterialID`, string>;

/** No material in any category. */
export function buildMakeupDefaults(): PlainMakeup {
  return Object.fromEntries(
    Object.values(MAKEUP_KEYS).flatMap((key) => [
      [`${key}MaterialID`, ""],
      [`${key}MaterialPath`, ""],
      [`${key}Factor`, 0.7],
    ]),
  ) as PlainMakeup;
}

/** How the beauty filter makes legs longer, in the order of the values of its property "LongLegType". */
export const LEG_WAYS = {
  SMART: "SmartLongLeg",
  MANUAL: "ManualLongLeg",
  SEGMENTS: "SegmentLongLeg",
} as const;

/** The strength of each way is the property of this name and the way's. */
export const LEG_WAY_PREFIX = "isOpenBeautyBody_LongLeg_";
/** Where legs begin that are made longer by hand, as a part of the picture's height. */
export const LEG_START = `${LEG_WAY_PREFIX}${LEG_WAYS.MANUAL}.start_factor` as const;

/** Styles of a camera's colour-table filter; the index is the value of its `clut_id`, 0 for none. */
export const CLUT_STYLE_PRESETS = colourLooks.map(({ label }, position) => ({
  index: position + 1,
  label,
  img: `${settings.contentAddress}/picture/clut/${position + 1}.png`,
}));
