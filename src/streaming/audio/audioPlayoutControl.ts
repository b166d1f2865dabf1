import { StoreKey } from "#common/stores/storeKey.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { localStore } from "#renderer/base/stores.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Viewers' messages, read aloud into the programme by the engine's own voice. */

export function setAudioPlayoutEnabled(enable: boolean): void {
  rootStore().streaming.streamSdk?.SetAudioPlayoutEnable(enable);
}

export function audioPlayoutTestListen(): void {
  rootStore().streaming.streamSdk?.SetAudioPlayoutText("Orvessa直播语音播报试听测试");
}

const ranges = {
  SetAudioPlayoutVolume: [0, 100],
  SetAudioPlayoutRate: [-10, 10],
  SetAudioPlayoutPitch: [-10, 10],
} as const;

/** A value out of its range changes nothing. */
export function changeAudioPlayoutVoice(operation: keyof typeof ranges, value: unknown): void {
  const [least, most] = ranges[operation];
  if (typeof value !== "number" || value < least || value > most) return;
  rootStore().streaming.streamSdk?.[operation](value);
}

/** A comment or a viewer who has come in; none is read aloud by itself yet. */
export function pushAudioPlayoutMessage(_message: unknown): void {}

const NOTED_AFTER = 500;

/** During a call nothing is read aloud; the host switches it on again himself. */
export function updateAudioPlayoutLinkmicStatus(isInCall: boolean): void {
  if (isInCall && localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE)) {
    localStore.set(StoreKey.AUDIO_PLAYOUT_ENABLE, false);
    setAudioPlayoutEnabled(false);
  }
  setTimeout(() => localStore.set(StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS, isInCall), NOTED_AFTER);
}

/** Gives a new engine the voice that the host has chosen for reading messages aloud. */
export function restoreAudioPlayoutSettings(engine: StreamSdk): void {
  if (localStore.has(StoreKey.AUDIO_PLAYOUT_ENABLE))
    engine.SetAudioPlayoutEnable(localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE));
  const voice = [
    [StoreKey.AUDIO_PLAYOUT_VOLUME, "SetAudioPlayoutVolume"],
    [StoreKey.AUDIO_PLAYOUT_RATE, "SetAudioPlayoutRate"],
    [StoreKey.AUDIO_PLAYOUT_PITCH, "SetAudioPlayoutPitch"],
  ] as const;
  for (const [key, operation] of voice)
    if (localStore.has(key)) engine[operation](Number(localStore.get(key)));
}
