/*
 * Names the camera editor's tabs and decides which of them are shown and in what order. Tabs for
 * beauty, makeup and body depend on the properties of the first beauty filter found; the look tab
 * needs none.
 */
import { BEAUTY_FILTER } from "#common/filters.ts";
import { FilterSubModuleKind } from "#renderer/remote/beauty/beautyDocument.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

const { MY_SUB_MODULE, MZ_SUB_MODULE, MT_SUB_MODULE, LV_SUB_MODULE } = FilterSubModuleKind;

/** The stages of a camera's picture. */
export const CAMERA_TABS = {
  basic: "基础设置",
  meiyan: "美颜设置",
  meizhuang: "美妆设置",
  meiti: "美体设置",
  lvjing: "滤镜设置",
  green: "绿幕设置",
} as const;
export type CameraTab = keyof typeof CAMERA_TABS;

const DEFAULT_ORDER = [MY_SUB_MODULE, MZ_SUB_MODULE, MT_SUB_MODULE, LV_SUB_MODULE];

export const hasProperty = (filter: FilterRecord | undefined, name: string) =>
  Boolean(filter?.property.some((property) => property.name === name));

/** The editor's tabs: the first and the last stand fixed, the service orders those between. */
export function cameraTabs(
  filters: readonly FilterRecord[],
  order: readonly string[],
  isMakeupEnabled: boolean,
): CameraTab[] {
  const beauty = filters.find(({ type }) => type === BEAUTY_FILTER);
  const has = (name: string) => hasProperty(beauty, name);
  const between: Record<string, CameraTab | false> = {
    [MY_SUB_MODULE]: (has("isOpenSkinBeauty") || has("isOpenFaceShape")) && "meiyan",
    [MZ_SUB_MODULE]: isMakeupEnabled && has("isRemoveMakeUpMaterial") && "meizhuang",
    [MT_SUB_MODULE]: has("isOpenBeautyBody") && "meiti",
    [LV_SUB_MODULE]: "lvjing",
  };
  // An empty order means the default one. A given order also selects: modules it leaves out are
  // not shown, and unknown or switched-off ones turn into an empty array, which flatMap drops. So
  // look, unknown, beauty gives basic, lvjing, meiyan, green.
  const kinds = order.length > 0 ? order : DEFAULT_ORDER;
  const shown = kinds.flatMap((kind) => between[kind] || []);
  return ["basic", ...shown, "green"];
}
