import { StoreKey } from "#common/storeKey.ts";
import { type GlobalStreamSetting, FrameRate } from "#common/streamSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { isHeldAt25 } from "#streaming/sdk/heldRate.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** The engine's names for the part of the setting that it knows. */
const names = {
  AudioMode: "audioMode",
  AudioDenoise: "audioDenoise",
  AudioChannels: "audioChannels",
  EncodeLevel: "encodeLevel",
  EncodeType: "encodeType",
  FpsType: "fpsType",
  UseSelfRtmp: "useSelfRtmp",
  ResolutionType: "resolutionType",
  Enable1080PStream: "enable1080PStream",
} as const satisfies Record<string, keyof GlobalStreamSetting>;

export type SdkStreamSettings = {
  [Name in keyof typeof names]: GlobalStreamSetting[(typeof names)[Name]];
};

const toSdkSettings = (setting: GlobalStreamSetting): SdkStreamSettings =>
  Object.fromEntries(
    Object.entries(names).map(([theirs, ours]) => [theirs, setting[ours]]),
  ) as SdkStreamSettings;

/** Whether the engine has to hear of a change. */
export function concernsEngine(changes: Partial<GlobalStreamSetting>): boolean {
  return Object.values(names).some((name) => name in changes);
}

/** What the engine last had, in the program's own names. */
export const fromSdkSettings = (
  settings: Partial<SdkStreamSettings>,
): Partial<GlobalStreamSetting> =>
  Object.fromEntries(
    Object.entries(names)
      .filter(([theirs]) => theirs in settings)
      .map(([theirs, ours]) => [ours, settings[theirs as keyof typeof names]]),
  );

/** Also keeps them: after a crash the stream goes on with them. */
export function applyStreamSettings(
  streamSdk: StreamSdk | undefined,
  setting: GlobalStreamSetting,
  remote: Readonly<Record<string, unknown>> | undefined,
): void {
  const isHeld = isHeldAt25(remote);
  if (isHeld) rendererLogger.info("[StreamingStore]输出帧率强制设置为 25 fps");
  const fpsType = isHeld ? FrameRate.FRAME_25FPS : setting.fpsType;
  const settings = toSdkSettings({ ...setting, fpsType });
  localStore.set(StoreKey.USER_STREAM_SETTING, settings);
  streamSdk?.setStreamSettings(settings);
}
