import { BEAUTY_FILTER, GREEN_SCREEN_FILTER } from "#common/filterTypes.ts";
import { SourceType } from "#common/sourceType.ts";
import type { Source } from "#engine/models/source.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { loginId, sendTrace } from "#engine/usageReports.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";

type Settings = Readonly<Record<string, unknown>>;

/** With what a host goes on the air: one usage event for each thing in use. */
export function sendStartLogs(engine: StreamSdk): void {
  const { streaming } = rootStore();
  const sources = engine.getCurrentScene()?.getSourceListFlat(true) ?? [];
  const { has1080, resolutionType, audioMode, audioChannels, audioDenoise } =
    streaming.globalSetting;
  const camera = streaming.getCurrentDefaultCamera();
  const groups = sources.filter(({ type }) => type === SourceType.GROUP).length;
  const captures = sources.flatMap(captureOf);
  if (captures.length > 0)
    send(engine, "mlCaptureSource", { sources: JSON.stringify(captures) }, "Page_Trace_Game_Live");
  if (camera) {
    if (groups > 0) send(engine, "useGroupSource", { count: groups });
    const denoise = { audioChannel: audioChannels, denoiseDegree: audioDenoise };
    send(engine, "mlMusicMode", { musicMode: audioMode, ...denoise });
    for (const [name, details] of beautyLogs(settingsOf(camera, BEAUTY_FILTER)))
      send(engine, name, details);
    const green = settingsOf(camera, GREEN_SCREEN_FILTER);
    if (green) send(engine, "GREEN_FILTER_PUSH_STATE", { state: green["is_open"] === true });
  }
  send(engine, "operation", { has1080, outputResolution: resolutionType });
}

function send(engine: StreamSdk, name: string, data: object, page?: string): void {
  rendererLogger.info("sendInitLog", name, data);
  const ids = { live_id: rootStore().streaming.currentLiveDetail?.id, user_id: loginId() };
  sendTrace(engine, name, { ...data, action: "init", ...ids }, page);
}

const CAPTURES: Partial<Record<SourceType, { sourceType: string; value: string; as: string }>> = {
  [SourceType.DESKTOP_CAPTURE]: {
    sourceType: "monitor_capture",
    value: "monitor_id",
    as: "monitorName",
  },
  [SourceType.WINDOW_CAPTURE]: {
    sourceType: "window_capture",
    value: "window",
    as: "processName",
  },
  [SourceType.GAME_CAPTURE]: { sourceType: "game_capture", value: "window", as: "processName" },
};

function captureOf(source: Source): object[] {
  const capture = source.type === undefined ? undefined : CAPTURES[source.type];
  if (!capture) return [];
  const { sourceType, value, as } = capture;
  return [{ sourceType, [as]: source.getComboListPropertyValueByName(value) }];
}

function settingsOf(source: Source, filterType: string): Settings | undefined {
  const filter = source.filters.find(({ type }) => type === filterType);
  return filter && (safeJsonParse(filter.GetSettings()) as Settings | undefined);
}

const BLUR_KINDS = ["normal", "skin", "AI"];

function beautyLogs(settings: Settings | undefined): readonly [name: string, details: object][] {
  if (!settings) return [];
  const isOn = settings["isOpenSkinBeauty"];
  const kind = (name: string) => BLUR_KINDS[Number(settings[name] ?? 0)];
  const { blurAlpha, uniAlpha, resolution, makeupFactor, lutFactor, MakeUpMaterialID } =
    settings as Record<string, unknown>;
  const smoothness = { tid: "smoothness", degree: blurAlpha, type: kind("blurAlphaType") };
  const whiteness = { tid: "whiteness", degree: uniAlpha, type: kind("uniAlphaType") };
  return [
    ["mlBeautyLive", { tid: "clarity", degree: resolution, switch: isOn }],
    ["mlBeautyLive", { ...smoothness, switch: isOn }],
    ["mlBeautyLive", { ...whiteness, switch: isOn }],
    [
      "mlBeautyMakeup",
      {
        switch: Boolean(MakeUpMaterialID),
        materialID: MakeUpMaterialID,
        params: { makeupFactor, lutFactor },
      },
    ],
    ["mlBeautyAll", { switch: isOn }],
    ["mlBeautyShape", { switch: settings["isOpenFaceShape"], params: settings }],
  ];
}
