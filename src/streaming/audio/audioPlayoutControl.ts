import { IpcChannel } from "#common/ipcChannel.ts";
import { AudioPlayoutEvent } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { MessageKind } from "#renderer/base/tables/liveRoom.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import type { SpokenText } from "#windows/livePanels.ts";
import { voiceBroadcast } from "#windows/voiceBroadcast.ts";

/** Viewers' messages, read aloud into the programme by the engine's own voice. */

/** Messages that were read or left out, oldest first. */
const known: string[] = [];
const MOST_KNOWN = 100;
/** Nobody wants to hear what happened longer ago. */
const READ_WITHIN = 30_000;

export function pushAudioPlayoutMessage(message: SpokenText): void {
  const { messageId, timestamp } = message;
  if (!localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE)) return;
  if (messageId === undefined || known.includes(messageId)) return;
  if (known.length > MOST_KNOWN) known.shift();
  if (messageId !== "") known.push(messageId);
  if (timestamp !== 0 && Date.now() - timestamp > READ_WITHIN) return;
  const text = textFor(message);
  if (text !== undefined) rootStore().audioPlayout.pushText(text);
}

/** Nothing for what the host does not want to hear. */
function textFor({ type, nickName, content }: SpokenText): string | undefined {
  if (type === MessageKind.COMMENT)
    return localStore.isOn(StoreKey.AUDIO_PLAYOUT_COMMENT_ENABLE) && content
      ? `${nickName}说: ${content}`
      : undefined;
  if (type === MessageKind.ENTER)
    return localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENTER_ENABLE)
      ? `${nickName}${content}`
      : undefined;
  if (type === MessageKind.LINKMIC)
    return localStore.isOn(StoreKey.AUDIO_PLAYOUT_LINKMIC_ENABLE) ? content : undefined;
  rendererLogger.error("[AudioPlayout]error audioplayout type", type);
  return undefined;
}

export function setAudioPlayoutEnabled(enable: boolean): void {
  const { audioPlayout, streaming } = rootStore();
  if (enable) audioPlayout.initAudioPlayoutStatus();
  else audioPlayout.clearAudioPlayoutStatus();
  report("enable", enable);
  streaming.streamSdk?.SetAudioPlayoutEnable(enable);
}

/** At once, whatever waits. Viewers need not hear how the host chooses his voice. */
export function audioPlayoutTestListen(): void {
  startedEngine().SetAudioPlayoutText("Orvessa直播语音播报试听测试", true);
  report("TestListen");
}

const ranges = {
  volume: [0, 100, "SetAudioPlayoutVolume"],
  rate: [-10, 10, "SetAudioPlayoutRate"],
  pitch: [-10, 10, "SetAudioPlayoutPitch"],
} as const;

/** A value out of its range changes nothing. */
export function changeAudioPlayoutVoice(name: keyof typeof ranges, value: number): void {
  const [least, most, operation] = ranges[name];
  if (value < least || value > most) return;
  rootStore().streaming.streamSdk?.[operation](value);
  report(name, value);
}

const failures: Partial<Record<number, readonly [text: string, name: string]>> = {
  [AudioPlayoutEvent.AUDIO_PLAYOUT_DEVICE_ERROR]: [
    "语音播报检测到当前无可用播放设备，请检查设备连接是否正常",
    "DeviceError",
  ],
  [AudioPlayoutEvent.AUDIO_PLAYOUT_TTS_ERROR]: ["语音播报文本转语音失败", "TTSError"],
  [AudioPlayoutEvent.AUDIO_PLAYOUT_UNKNOWN_ERROR]: ["语音播报未知错误", "UnknownError"],
};

/** Each new engine tells of its voice. It speaks as the one before it did, if that was lost. */
export function registerAudioPlayoutCallback(streamSdk: StreamSdk): void {
  if (localStore.isOn(StoreKey.AUDIO_PLAYOUT_UPDATE)) restoreAudioPlayoutSettings(streamSdk);
  streamSdk.SetAudioPlayoutCallback((text: string) => {
    rendererLogger.info("[audioPlayout]SetAudioPlayoutCallback", text);
    const { event } = (safeJsonParse(text) ?? {}) as { event?: number };
    const { audioPlayout } = rootStore();
    if (event === AudioPlayoutEvent.AUDIO_PLAYOUT_PLAY_START) {
      audioPlayout.onStartAudioPlayout();
      tellWindow(voiceBroadcast, IpcChannel.EVENT_AUDIO_PLAYOUT_START, {});
    } else if (event === AudioPlayoutEvent.AUDIO_PLAYOUT_PLAY_END) {
      audioPlayout.onEndAudioPlayout();
      tellWindow(voiceBroadcast, IpcChannel.EVENT_AUDIO_PLAYOUT_FINISH, {});
    }
    const failure = event === undefined ? undefined : failures[event];
    if (!failure) return;
    toast.error(failure[0]);
    report("error", failure[1]);
  });
}

/** Gives a new engine the voice that the host has chosen for reading messages aloud. */
export function restoreAudioPlayoutSettings(streamSdk: StreamSdk): void {
  if (localStore.has(StoreKey.AUDIO_PLAYOUT_ENABLE))
    setAudioPlayoutEnabled(localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE));
  const voice = [
    [StoreKey.AUDIO_PLAYOUT_VOLUME, "SetAudioPlayoutVolume"],
    [StoreKey.AUDIO_PLAYOUT_RATE, "SetAudioPlayoutRate"],
    [StoreKey.AUDIO_PLAYOUT_PITCH, "SetAudioPlayoutPitch"],
  ] as const;
  for (const [key, operation] of voice)
    if (localStore.has(key)) streamSdk[operation](Number(localStore.get(key)));
}

/** The window still changes its switch when it hears of the call; after this it does not. */
const CALL_HOLDS_AFTER = 500;

/** A call with another host begins or ends: guests must not hear the voice. */
export function updateAudioPlayoutLinkmicStatus(isInCall: boolean): void {
  tellWindow(voiceBroadcast, IpcChannel.EVENT_AUDIO_PLAYOUT_LINKMIC_STATUS, { enable: isInCall });
  if (isInCall && localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE)) {
    localStore.set(StoreKey.AUDIO_PLAYOUT_ENABLE, false);
    setAudioPlayoutEnabled(false);
  }
  setTimeout(
    () => localStore.set(StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS, isInCall),
    CALL_HOLDS_AFTER,
  );
}

function report(name: string, value?: unknown): void {
  const { streamSdk, currentLiveDetail } = rootStore().streaming;
  if (streamSdk)
    sendTrace(streamSdk, "mlAudioPlayout", {
      user_id: loginId(),
      live_id: currentLiveDetail?.id,
      name,
      ...(value !== undefined && { value }),
    });
}
