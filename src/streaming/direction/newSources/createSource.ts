import { isCameraType, isSource, labelOf } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { checkValidCamera } from "#streaming/direction/cameras/cameraChecks.tsx";
import { openSourceEditWindow } from "#streaming/direction/editors/editWindows.ts";
import {
  askForSource,
  type WantedSource,
} from "#streaming/direction/newSources/addSourceDialog.tsx";
import {
  addSource,
  giveFirstPlace,
  reportAddedSource,
  selectOnly,
  takeFilters,
} from "#streaming/direction/newSources/addSources.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

const TIMER_DEFAULTS = { text: "", font: { size: 80, flags: 1 }, color: 0xffffff, opacity: 100 };

/** A new source of that kind, with its editor open; nothing when it cannot be had here. */
export function createSourceByType(type: SourceType): Source | undefined {
  const { streaming } = rootStore();
  const streamSdk = startedEngine();
  const scene = streamSdk.getCurrentScene();
  if (!scene) return undefined;
  const hasPhone = scene.sources.some((each) => each.type === SourceType.MOBILE_CAMERA);
  if (type === SourceType.MOBILE_CAMERA && hasPhone) {
    rendererLogger.info("[streaming]add multiple mobile source");
    toast.error("一个场景仅支持添加一个手机摄像头");
    return undefined;
  }
  if (type !== SourceType.TIMER && !streamSdk.checkSourceInputTypeValid(type)) {
    void confirm({ content: "该设备类型当前不可用", okText: "我知道了" });
    return undefined;
  }
  if (type === SourceType.SLIDERSHOW)
    recordAnalytics("/orvessalive-ZDV.tuiliuxiangqing-yuansushiyong.huandengpian");
  sendTrace(streamSdk, "CREATE_SOURCE", { sourceType: type });
  rendererLogger.info(`View_FuncUse_CreateSource_Type_${type}`);
  const name = freeName(labelOf(type) || "元素");
  if (!streaming.globalSetting.addExistingSource) return create(streamSdk, type, name);
  void askForSource(type, name).then(
    (wanted) => wanted && addWanted(streamSdk, type, name, wanted),
  );
  return undefined;
}

/** The host has taken his time: the scene may be another one by now, or none. */
function addWanted(
  streamSdk: StreamSdk,
  type: SourceType,
  usual: string,
  wanted: WantedSource,
): void {
  const { existing, name, visible } = wanted;
  const scene = streamSdk.getCurrentScene();
  if (!scene) {
    toast.error(existing ? "添加现有元素失败" : "新建元素失败");
    return;
  }
  const source = existing
    ? showAgain(streamSdk, existing)
    : create(streamSdk, type, scene.findSourceByName(name) ? usual : name);
  source?.setVisible(visible);
}

function create(streamSdk: StreamSdk, type: SourceType, name: string): Source {
  const choice = choiceOnDesktop(streamSdk, type);
  const source = addSource(streamSdk, type, name, choice ?? firstSettings(streamSdk, type));
  if (isCameraType(type)) checkValidCamera(false);
  selectOnly(source);
  // the desktop's own window would lie beneath it
  if (!choice) openSourceEditWindow(source);
  reportAddedSource(streamSdk, type);
  return source;
}

/** Where the desktop itself asks the host what is to be seen it does so at once. */
function choiceOnDesktop(streamSdk: StreamSdk, type: SourceType): SourceSettings | undefined {
  if (!isSource(type, "screen")) return undefined;
  const isScreen = type === SourceType.DESKTOP_CAPTURE;
  const choice = streamSdk.getDesktopChoice(isScreen ? "screen" : "window");
  return choice ? { [isScreen ? "monitor_id" : "window"]: choice } : undefined;
}

function firstSettings(streamSdk: StreamSdk, type: SourceType): SourceSettings {
  if (type === SourceType.TIMER) return TIMER_DEFAULTS;
  if (type === SourceType.TEXT) return { line_width: pictureWidth(streamSdk) };
  // viewers would see the whole screen before the host has chosen one
  if (type === SourceType.DESKTOP_CAPTURE && onAir.willBeSeen) return { monitor_id: "" };
  return {};
}

/** A longer line of text goes on below. */
function pictureWidth(streamSdk: StreamSdk): number {
  const { base_width: width } = streamSdk.getStreamSettings();
  return Number(width) || 720;
}

/** A source of any scene once more, on top of the current one. */
function showAgain(streamSdk: StreamSdk, existing: Source): Source | undefined {
  const native = existing.duplicateSource(false);
  if (!native) {
    toast.error("添加现有元素失败");
    return undefined;
  }
  const source = Source.make(streamSdk, { type: existing.type, native });
  source.setName(freeName(existing.name));
  source.shouldCheckAdaptSize = true;
  takeFilters(source, existing.filters);
  streamSdk.getCurrentScene()?.addSource(source);
  giveFirstPlace(source);
  if (isCameraType(source.type)) checkValidCamera(false);
  return source;
}

/** Two sources of a scene are told apart by their names. */
function freeName(label: string): string {
  const scene = startedEngine().getCurrentScene();
  let name = label;
  for (let number = 2; scene?.findSourceByName(name); number++)
    name = label.replace(/(\.\w+)?$/, `${number}$1`); // a file's extension stays at the end
  return name;
}
