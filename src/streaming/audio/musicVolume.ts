import { reaction } from "mobx";

import { BACKGROUND_MUSIC_SOURCE_NAME } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

/**
 * The music goes with its live, its loudness stays: the next one must not begin over the host's voice. Returns
 * what ends it.
 */
export const keepMusicVolume = (): (() => void) =>
  reaction(
    () =>
      volumeControls.list.find(({ name }) => name === BACKGROUND_MUSIC_SOURCE_NAME)?.info.volume,
    (volume) => {
      if (volume !== undefined) localStore.set(StoreKey.AUDIO_PLAYER_VOLUME, volume);
    },
  );

/** Before the new music is heard. */
export function restoreMusicVolume(music: Source): void {
  const volume = localStore.get(StoreKey.AUDIO_PLAYER_VOLUME);
  volumeControls.createVolControlByUuid("", music);
  if (volume !== undefined) volumeControls.setVolume(music.uuid, volume);
}
