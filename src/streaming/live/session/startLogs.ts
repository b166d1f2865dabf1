import {
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_KEY_FILTER,
  GREEN_SCREEN_FILTER,
  IMAGE_PATH_PROPERTY,
  PUHUI_FILTER,
} from "#common/filters.ts";
import { isSource, sourceTypeId } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { downloaderStore, localStore } from "#renderer/base/stores.ts";
import { FilterTypeName } from "#renderer/base/tables/filterTypeName.ts";
import { beautyLogs, type FilterValues } from "#streaming/live/session/beautyLogs.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** With what a host goes on the air: one usage event for each thing in use. */
export function sendStartLogs(streamSdk: StreamSdk): void {
  const { streaming } = rootStore();
  const sources = streamSdk.getCurrentScene()?.getSourceListFlat(true) ?? [];
  const { has1080, resolutionType, audioMode, audioChannels, audioDenoise } =
    streaming.globalSetting;
  const camera = streaming.getCurrentDefaultCamera();
  const groups = sources.filter(({ type }) => type === SourceType.GROUP).length;
  const captures = sources.flatMap(captureOf);
  if (captures.length > 0)
    send(
      streamSdk,
      "mlCaptureSource",
      { sources: JSON.stringify(captures) },
      "Page_Trace_Game_Live",
    );
  if (camera) {
    if (groups > 0) send(streamSdk, "useGroupSource", { count: groups });
    const denoise = { audioChannel: audioChannels, denoiseDegree: audioDenoise };
    send(streamSdk, "mlMusicMode", { musicMode: audioMode, ...denoise });
    sendCameraLogs(streamSdk, camera);
  }
  const isGreen = sources.some(
    (source) =>
      source.type === SourceType.CAMERA && valuesOf(source, GREEN_SCREEN_FILTER)?.["is_open"],
  );
  streamSdk.setAppInfo(JSON.stringify({ chroma_key_live: isGreen }));
  send(streamSdk, "operation", { has1080, outputResolution: resolutionType });
}

function send(streamSdk: StreamSdk, name: string, data: object, page?: string): void {
  rendererLogger.info("sendInitLog", name, data);
  const ids = { live_id: rootStore().streaming.currentLiveDetail?.id, user_id: loginId() };
  sendTrace(streamSdk, name, { ...data, action: "init", ...ids }, page);
}

function captureOf(source: Source): object[] {
  const { type } = source;
  if (!isSource(type, "screen")) return [];
  const isWhole = type === SourceType.DESKTOP_CAPTURE;
  const name = source.getComboListPropertyValueByName(isWhole ? "monitor_id" : "window");
  return [{ sourceType: sourceTypeId(type), [isWhole ? "monitorName" : "processName"]: name }];
}

/** Each filter is told of as a page of its own too. */
const FILTER_PAGES = {
  [BEAUTY_FILTER]: "pyxo",
  [CLUT_FILTER]: "clut",
  [GREEN_SCREEN_FILTER]: "vizmo",
  [PUHUI_FILTER]: "puhui",
  [CHROMA_KEY_FILTER]: "chroma_key",
  [COLOR_KEY_FILTER]: "color_key",
};

function sendCameraLogs(streamSdk: StreamSdk, camera: Source): void {
  const colour = valuesOf(camera, FilterTypeName.COLOR_FILTER);
  if (colour)
    send(streamSdk, "mlColorLive", {
      enableLocalBuffing: colour["enableLocalBuffing"],
      degree: colour["mColorEnhance"],
      switch: colour["isOpenColorEnhance"],
    });
  const look = valuesOf(camera, CLUT_FILTER);
  if (look) void sendLook(streamSdk, look);
  const beauty = valuesOf(camera, BEAUTY_FILTER);
  const { configHandleStore } = rootStore();
  const allowed = localStore.get(StoreKey.BEAUTY_CONFIG) ?? {};
  if (beauty)
    for (const [name, data] of beautyLogs(beauty, allowed, configHandleStore.meitiInitConfig))
      send(streamSdk, name, data);
  const green = valuesOf(camera, GREEN_SCREEN_FILTER);
  if (green) sendTrace(streamSdk, "GREEN_FILTER_PUSH_STATE", { state: green["is_open"] === true });

  for (const [type, name] of Object.entries(FILTER_PAGES)) {
    const values = valuesOf(camera, type);
    if (!values) continue;
    const isNewest = type === GREEN_SCREEN_FILTER && "deshadow" in values;
    const details = { ...values, vizmo_filter_version: isNewest ? "3.0" : "2.0" };
    streamSdk.sendPureLog({
      page_name: `page_ovlive_${name}_filter`,
      btn_name: `ovlive_stream_started_${name}_filter`,
      monitor_map_info: { ...streamSdk.getBasicLogInfo(), ...details },
    });
  }
}

/** What is set, and the defaults of the rest; nothing for a source without that filter. */
function valuesOf(source: Source, filterType: string): FilterValues | undefined {
  const filter = source.filters.find(({ type }) => type === filterType);
  return filter && { ...defaultsOf(filter), ...filter.settings };
}

function defaultsOf(filter: Filter): object {
  const properties = (safeJsonParse(filter.GetProperty()) ?? []) as Property[];
  return Object.fromEntries(properties.map(({ name, value }) => [name, value]));
}

/** The service's name of the host's colour table; on the machine it is only a file. */
async function sendLook(streamSdk: StreamSdk, look: FilterValues): Promise<void> {
  const { is_open_clut, clut_amount, [IMAGE_PATH_PROPERTY]: path } = look;
  try {
    const { model = [] } = await liveRoomApi.listCameraFilterMaterials({ categoryId: "284006" });
    const files = downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP) ?? {};
    const known = model.find(({ resourceUrl }) => path && files[resourceUrl] === path);
    const details = { switch: is_open_clut, degree: clut_amount };
    send(streamSdk, "mlBeautyFilter", { ...details, tid: known?.["tid"], name: known?.["name"] });
  } catch (error) {
    rendererLogger.info("[footer]colour table unknown", error);
  }
}
