import { AEC_FILTER } from "#common/filters.ts";
import type { MonitoringType } from "#common/sound.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { VideoEncoderType } from "#common/stream.ts";
import { FrameRate, type Resolution } from "#common/streamSettings.ts";
import { isValueOf } from "#common/text.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { FilterTypeName } from "#renderer/base/tables/filterTypeName.ts";
import { RemoteAction } from "#renderer/base/tables/stream.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { mergeAudioFilterSettings } from "#streaming/audio/audioFilter.ts";
import { tryStopPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import {
  CAMERA_SCHEMA,
  CAPTURE_CARD_SCHEMA,
  validateAudioProcessSettings,
  validateSettings,
  validateVolumeSettings,
} from "#streaming/live/settingRules.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The service's support helps a host from afar: it sets his stream and his devices, and he reads what. */

type Settings = Readonly<Record<string, unknown>>;

interface VolumeSettings {
  /** From 0, all left, to 1. */
  balance?: number;
  monitoringType?: MonitoringType;
  sync?: number;
  volume?: number;
  muted?: boolean;
}

interface DeviceOrder {
  subType?: string;
  settings?: Settings;
  audioConfig?: VolumeSettings;
  /** Of the sound filter. */
  orvapmSettings?: Settings;
}

const actions: Readonly<Record<string, (streamSdk: StreamSdk, order: Settings) => void>> = {
  [RemoteAction.MEDIA_SWITCH]: (streamSdk, { resolution_type, encode_type }) =>
    streamSdk.mediaSwitch(
      Number(resolution_type) as Resolution,
      Number(encode_type) as VideoEncoderType,
    ),
  [RemoteAction.LOWER_FRAME_RATE]: setFrameRate,
  [RemoteAction.PYXO_FILTER_SWITCH]: resetFilters,
  [RemoteAction.STOP_PURE_STREAM](streamSdk) {
    if (!streamSdk.isStartPureStream) return;
    tryStopPureStream();
    toast.info("已为您自动关闭纯净流");
  },
  // the engine never runs that stream: there is nothing to tell the host
  [RemoteAction.STOP_TERMINAL_AI]: (streamSdk) =>
    streamSdk.stopTerminalAIStream(JSON.stringify({ stop: "remote_stop" })),
  [RemoteAction.SET_VIDEO_CAPTURE]: setVideoCapture,
  [RemoteAction.SET_AUDIO_CAPTURE]: setAudioCapture,
  [RemoteAction.REMOVE_YQ_REGEDIT]: (_, { removeYQRegedit: remove }) => {
    if (typeof remove === "boolean") localStore.set(StoreKey.REMOVE_YQ_REGEDIT, remove);
  },
};

export function handleRemoteOrder(order: Settings): void {
  const action = String(order["action"]);
  rendererLogger.info("[BeamMsg]event", "EVENT_BM_REMOTE_HANDLE", action, JSON.stringify(order));
  if (!Object.hasOwn(actions, action))
    rendererLogger.info("[BeamMsg]event", "Unhandled action", action);
  else actions[action]?.(startedEngine(), order);
}

function setFrameRate(streamSdk: StreamSdk, { fps_type: rate }: Settings): void {
  if (!isValueOf(FrameRate, rate)) {
    rendererLogger.info("[handleLowerFrameRate] Invalid fps_type value", rate);
    return;
  }
  streamSdk.setStreamSettings({ FpsType: rate });
  rootStore().streaming.updateGlobalSetting({ fpsType: rate });
  toast.info("已为您自动设置帧率");
}

function resetFilters(streamSdk: StreamSdk, order: Settings): void {
  for (const camera of streamSdk.getSourcesByType(SourceType.CAMERA))
    for (const type of Object.values(FilterTypeName)) {
      const settings = order[type];
      if (settings instanceof Object) camera.filterOf(type)?.adopt(settings);
    }
  toast.info("检测到当前滤镜异常，已为您自动调整");
  const ids = { user_id: loginId(), live_id: localStore.get(StoreKey.CURRENT_LIVE_ID) };
  sendTrace(streamSdk, "mlPyxoDegradeReport", { ...ids, ...order });
}

const isSoundValid = ({ audioConfig, orvapmSettings }: DeviceOrder): boolean =>
  (!audioConfig || validateVolumeSettings({ ...audioConfig })) &&
  (!orvapmSettings || validateAudioProcessSettings(orvapmSettings));

function setVideoCapture(streamSdk: StreamSdk, order: DeviceOrder): void {
  const { streaming } = rootStore();
  const { subType, settings, audioConfig } = order;
  const isCamera = subType === "CAMERA";
  if ((!isCamera && subType !== "DECKLINK") || !isSoundValid(order)) return;
  if (settings && !validateSettings(settings, isCamera ? CAMERA_SCHEMA : CAPTURE_CARD_SCHEMA))
    return;
  const source = isCamera
    ? streaming.getCurrentDefaultCamera()
    : streaming.getCurrentDefaultDecklink();
  if (!source) return;
  if (settings) {
    const known = source.settings;
    const changes = Object.entries(settings).filter(([name]) => Object.hasOwn(known, name));
    source.change(Object.fromEntries(changes));
    toast.info("已为您自动更新视频采集设置");
  }
  const control = streamSdk.volControls.find(({ uuid }) => uuid === source.uuid);
  if (!control) return;
  if (audioConfig) {
    setPlace(control, audioConfig);
    if (audioConfig.volume !== undefined) control.setVolume(audioConfig.volume);
    if (audioConfig.muted !== undefined) control.setMuted(audioConfig.muted);
    toast.info("已为您自动更新采集设备音频设置");
  }
  setSoundFilter(source, control, order);
}

function setAudioCapture(_engine: StreamSdk, order: DeviceOrder): void {
  const { streaming } = rootStore();
  const { subType, audioConfig } = order;
  if ((subType !== "AUDIO_INPUT" && subType !== "AUDIO_OUTPUT") || !isSoundValid(order)) return;
  const control =
    subType === "AUDIO_INPUT"
      ? streaming.getCurrentDefaultAudioInput()
      : streaming.getCurrentDefaultAudioOutput();
  if (!control) return;
  if (audioConfig) {
    const { volume, muted } = audioConfig;
    setPlace(control, audioConfig);
    const data = { ...(volume !== undefined && { volume }), ...(muted !== undefined && { muted }) };
    if (Object.keys(data).length > 0) MediaEventBus.emit("SYNC_VOLUME_CONTROL", { subType, data });
    toast.info("已为您自动更新音频设置");
  }
  setSoundFilter(control.source, control, order);
}

function setPlace(control: VolControl, { balance, monitoringType, sync }: VolumeSettings): void {
  if (balance !== undefined) control.setBalance(balance * (control.balance.maximum ?? 1));
  if (monitoringType !== undefined) control.setMonitoringType(monitoringType);
  if (sync !== undefined) control.setSyncOffset(sync);
}

function setSoundFilter(
  source: Source,
  control: VolControl,
  { orvapmSettings }: DeviceOrder,
): void {
  const filter = source.filterOf(AEC_FILTER);
  if (!orvapmSettings || !filter) return;
  mergeAudioFilterSettings(filter, control, orvapmSettings);
  toast.info("已为您自动更新Orvessa直播音频滤镜设置");
}
