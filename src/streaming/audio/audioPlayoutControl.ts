import { StoreKey } from "#common/storeKey.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { localStore } from "#renderer/base/stores.ts";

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
