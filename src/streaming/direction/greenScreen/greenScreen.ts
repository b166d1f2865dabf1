import { DialogResult } from "#common/dialogResult.ts";
import { BACKGROUND_BLUR_FILTER, GREEN_SCREEN_FILTER, GreenScreenKind } from "#common/filters.ts";
import { SceneOrderMove, TransformAction } from "#common/sceneEditing.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { fieldsOf, isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  type FilterValue,
  type GreenScreenParams,
  paramsOf,
  settingsOf,
} from "#streaming/direction/greenScreen/greenParams.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { webPicture } from "#streaming/direction/newSources/addSources.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** A camera's green screen: how it is set, and the picture behind the host. */

type Settings = Readonly<Record<string, unknown>>;

const BACKGROUND = "绿幕背景图片";
const SIDES = ["Left", "Right", "Top", "Bottom"];
const STRENGTHS = ["similarity", "smoothness", "deshadow", "spill", "corrosionintensity"];

const keyingOf = (camera: Source | undefined) => camera?.filterOf(GREEN_SCREEN_FILTER);

/** Counted as the host's own change. */
export function changeKeying(camera: Source | undefined, settings: Settings): void {
  keyingOf(camera)?.adopt(settings);
  startedEngine().sendStreamActionLog(
    "ovlive_update_vizmo_filter",
    "page_ovlive_vizmo_filter",
    settings,
  );
}

/** These settings ask for something whenever they go up. */
export function raiseKeying(camera: Source, name: "auto_adjust" | "camera_snapshot"): void {
  const count = Number(keyingOf(camera)?.getPropertyAndSettingValueByName(name) ?? 1) + 1;
  rendererLogger.info("[Green]", name, count);
  keyingOf(camera)?.change({ [name]: count });
}

/** How a camera's green screen is set, for the windows that show it. */
export function getGreenScreenWindowData(camera: Source): Settings | undefined {
  const filter = keyingOf(camera);
  if (!filter) return undefined;
  const read = readerOf(filter);
  const value = (name: string) => read(name).value;
  const isOn = (name: string) => isSameString(value(name), true);
  return {
    enabled: isOn("is_open"),
    color: {
      type: `'${textOf(value("color_type"))}'`,
      r: value("color_r"),
      g: value("color_g"),
      b: value("color_b"),
    },
    zone: Object.fromEntries(
      SIDES.flatMap((side) => [
        [`effective${side}`, value(`mask_region_${side.toLowerCase()}`)],
        [`uneffective${side}`, value(`unmask_region_${side.toLowerCase()}`)],
      ]),
    ),
    unmaskRegions: value("unmask_regions") || "[]",
    isOpenUnmask: value("is_open_unmask") ?? false,
    screen_type: value("screen_type"),
    ...Object.fromEntries(
      ["", "1_", "2_"].flatMap((prefix) => [
        ...STRENGTHS.map((name) => [prefix + name, value(prefix + name)]),
        [`${prefix}yellowProtect`, isOn(`${prefix}yellow_protect`)],
      ]),
    ),
  };
}

/** In the service's words; nothing while the camera has no green screen on. */
export function getCameraGreenScreenParams(camera: Source): GreenScreenParams | undefined {
  const filter = openKeying(camera);
  return filter && paramsOf(readerOf(filter), sizeOf(camera));
}

/** A camera without a green screen stays without one. */
export function setGreenScreenConfig(params: GreenScreenParams, camera: Source): void {
  rendererLogger.info("setGreenScreenConfig", params);
  const filter = openKeying(camera);
  if (!filter) return;
  try {
    const settings = settingsOf(params, readerOf(filter), sizeOf(camera));
    rendererLogger.info("[StreamSdk] setCameraGreenScreen result", settings);
    filter.adopt(settings);
  } catch (error) {
    const config = JSON.stringify(params);
    rendererLogger.error("[StreamSdk] setCameraGreenScreen fail ", error, ", config: ", config);
  }
}

/** The service recommends settings; the host decides. An editor would go on showing the old ones. */
export async function setCameraGreenScreenByRtc(offer: {
  cameraSources: readonly Source[];
  config: unknown;
}): Promise<void> {
  const answer = await confirm({
    title: "绿幕参数配置",
    width: 360,
    content: "已为您推荐更合适的绿幕参数，是否应用？",
    okText: "确定",
    showCancel: true,
    cancelText: "取消",
  });
  rendererLogger.info("[StreamSdk] setCameraGreenScreenByRtc ", answer);
  if (answer !== DialogResult.confirm) return;
  closeWindow({ type: WindowType.SOURCE_EDIT });
  for (const camera of offer.cameraSources) setGreenScreenConfig(fieldsOf(offer.config), camera);
}

function openKeying(camera: Source): Filter | undefined {
  const filter = keyingOf(camera);
  const isOpen = isSameString(filter?.getPropertyAndSettingValueByName("is_open"), true);
  return isOpen ? filter : undefined;
}

/** The host has chosen what lies behind it, and sees no change. */
export function tellOfHiddenBackground(camera: Source | undefined): void {
  if (camera && !openKeying(camera))
    toast.warning("摄像头会挡住背景，请在摄像头的“绿幕设置”中打开“绿幕直播”");
}

function readerOf(filter: Filter): (name: string) => FilterValue {
  const properties = (safeJsonParse(filter.GetProperty()) ?? []) as readonly Property[];
  const settings: Settings = filter.settings;
  return (name) => {
    const property = properties.find((each) => each.name === name);
    return { value: settings[name] ?? property?.value, max: property?.max_value };
  };
}

/** Of the camera's picture, as it comes or as it is asked for. */
function sizeOf(camera: Source): { width: number; height: number } | undefined {
  const now = camera.getSize();
  if (now.width > 0 && now.height > 0) return now;
  const [width = 0, height = 0] = textOf(camera.settings["resolution"]).split("x").map(Number);
  return width > 0 && height > 0 ? { width, height } : undefined;
}

/** Behind the front camera, where the cloth was; without a camera behind everything. */
export function addGreenBackground({ id, url }: { id: string; url: string }): boolean {
  const { displayPreview } = rootStore().streaming;
  const scene = startedEngine().getCurrentScene();
  if (!scene || !url) return false;
  const known = scene.findSourceById(`green-${id}`);
  if (known) removeSourceFromScene(known);
  const layers = scene.getSourceListFlat();
  const above =
    layers.find(({ type }) => isCameraType(type)) ??
    layers.findLast(({ name }) => !name.includes(INVISIBLE_SOURCE_MARK));
  const background = new Source(startedEngine(), SourceType.IMAGE, BACKGROUND, `green-${id}`);
  if (!scene.addSource(background)) return false;
  if (above)
    scene.moveOrder({
      activeSource: background,
      overSource: above,
      isTop: false,
      orderP: SceneOrderMove.ORDER_MOVE_DOWN,
    });
  background.change(webPicture(url));
  displayPreview?.setSourceTransformType(background, TransformAction.STRETCH_SCREEN);
  background.setUneditable(true);
  background.createFilter(BACKGROUND_BLUR_FILTER, "绿幕滤镜");
  return true;
}

/** Puts a picture from the web behind the host. */
export const showGreenBackground = (url: string): boolean =>
  addGreenBackground({ id: "card", url });

/** The settings of one kind of cloth have its number before their names. */
export const prefixOf = (kind: number): string =>
  kind === GreenScreenKind.GREEN ? "" : `${kind}_`;
