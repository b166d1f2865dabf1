import type { BeautyTables } from "#renderer/remote/beauty/beautyTables.ts";

/** What the service hears of a camera's beauty filter when a live begins. Plain values in, events out. */

/** Of the filter, by the names of the remote configuration. */
export type FilterValues = Readonly<Record<string, unknown>>;
type UsageLog = readonly [name: string, data: object];

const KINDS = ["normal", "skin", "AI"];

export function beautyLogs(
  values: FilterValues,
  allowed: { isEnableSkinBlurAlpha?: unknown; isEnableAIBlurAlpha?: unknown },
  body: BeautyTables["mtCameraShowConfig"],
): readonly UsageLog[] {
  const kind = (name: string) => KINDS[Number(values[name] ?? 0)];
  const { resolution, blurAlpha, uniAlpha, makeupFactor, lutFactor } = values;
  const { isOpenSkinBeauty: isOn, isOpenFaceShape, MakeUpMaterialID } = values;
  const smoothness = { tid: "smoothness", degree: blurAlpha, type: kind("blurAlphaType") };
  const whiteness = { tid: "whiteness", degree: uniAlpha, type: kind("uniAlphaType") };
  const makeup = { materialID: MakeUpMaterialID, params: { makeupFactor, lutFactor } };
  return [
    ["mlBeautyLive", { tid: "clarity", degree: resolution, switch: isOn }],
    ["mlBeautyLive", { ...smoothness, switch: isOn }],
    ["mlBeautyLive", { ...whiteness, switch: isOn }],
    ["mlBeautyMakeup", { switch: Boolean(MakeUpMaterialID), ...makeup }],
    ["mlBeautyAll", { switch: isOn }],
    ["mlBeautyBody", bodyShaping(values, body)],
    ["mlBeautyShape", { switch: isOpenFaceShape, params: values }],
    ["mlBeautySkinSegmentAbility", { enable: allowed.isEnableSkinBlurAlpha }],
    ["mlBeautyAIMiyanAbility", { enable: allowed.isEnableAIBlurAlpha }],
    ["mlBeautyShapeAbility", { enable: true }],
    ["mlBeautyBodyAbility", { enable: "isOpenBeautyBody" in values }],
    ["mlBeautyMakeupAbility", { enable: true }],
  ];
}

const BODY_FACTORS = {
  smallHeadFactor: "SmallHead",
  longLegType: "LongLegType",
  oneStepBeautyFactor: "OneStepBeauty",
  thinBodyFactor: "ThinBody",
  thinWaistFactor: "ThinWaist",
};

/** Legs are lengthened in one of several ways, each with values of its own. */
function bodyShaping(
  values: FilterValues,
  body: BeautyTables["mtCameraShowConfig"],
): { switch: unknown; params: object } {
  const isOn = values["isOpenBeautyBody"];
  if (!isOn) return { switch: isOn, params: {} };
  const factors = Object.entries(BODY_FACTORS).map(([field, name]) => [field, values[name]]);
  return { switch: isOn, params: { ...Object.fromEntries(factors), ...legs(values, body) } };
}

function legs(values: FilterValues, body: BeautyTables["mtCameraShowConfig"]): object {
  const way = body["LongLeg"]?.children.find(
    ({ enumValue }) => String(enumValue) === String(values["LongLegType"]),
  )?.propertyName;
  const factor = `isOpenBeautyBody_LongLeg_${way}`;
  if (way === "SegmentLongLeg") return { segmentLongLegInfo: values["SegmentlongLegInfo"] };
  if (way === "SmartLongLeg") return { SmartLongLegFactor: values[factor] };
  if (way !== "ManualLongLeg") return {};
  return {
    ManualLongLegFactor: values[factor],
    ManualLongLegStartFactor: values[`${factor}.start_factor`],
  };
}
