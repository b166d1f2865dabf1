import { IpcChannel } from "#common/ipcChannel.ts";
import { MediaStateEvent } from "#common/media.ts";
import { StoreKey } from "#common/storeKey.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { ambientSounds } from "#windows/ambientSounds.ts";
import { musicPlayer, type Piece } from "#windows/musicPlayer.ts";

/** The host's music and his sound effects: sources of the programme that windows of their own steer. */

/** Plays the list on, and shows the player where it stands. */
export function followMusic(store: StreamingStore, source: Source): void {
  /** Pieces one after another that could not be played. */
  let failures = 0;
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    const { MediaStart, MediaNext, MediaError } = MediaStateEvent;
    if (method === MediaStart) failures = 0;
    if (method !== MediaNext && method !== MediaError) return;
    const list = playlist();
    const place = placeOf(source);
    if (method === MediaError) {
      toast.error(`无法播放：${list[place]?.name ?? ""}`);
      if (++failures >= list.length) return;
    }
    const next = list[(place + 1) % list.length];
    if (!next) return;
    localStore.set(StoreKey.AUDIO_PLAYER_PLAYING_INDEX, list.indexOf(next));
    const settings = { is_local_file: false, input: next.url, is_url_file_replay: false };
    // the host may arrange another scene meanwhile
    store.streamSdk?.getSourceByUuid(source.uuid, true)?.setSettings(JSON.stringify(settings));
  });
  source.SetMediaPosCallBack((text: string) => {
    const { pos = 0 } = (safeJsonParse(text) ?? {}) as { pos?: number };
    tellWindow(musicPlayer, IpcChannel.EVENT_AUDIO_PLAYER_UPDATE_SECONDS, {
      seconds: Math.floor(pos / 1_000_000),
      currentIndex: placeOf(source),
    });
  });
}

const playlist = () => localStore.get<Piece[]>(StoreKey.AUDIO_PLAYER_LIST) ?? [];

/** Of the piece that is heard: by its file, since the host may have taken others out of the list. */
const placeOf = (music: Source) =>
  playlist().findIndex(({ url }) => url === music.getPropertyAndSettingValueByName("input"));

const tellBoard = (event: keyof (typeof ambientSounds)["hears"]) =>
  tellWindow(ambientSounds, event, {
    currentIndex: Number(localStore.get(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX)),
  });

/** Also where viewers have a picture of their own. */
export function endSound({ streamSdk }: StreamingStore, source: Source): void {
  const { name } = source;
  streamSdk?.removeSource(source);
  streamSdk?.takeOffAir((each) => each === name);
}

/** An effect is gone once it has been heard. */
export function followSoundEffect(store: StreamingStore, source: Source): void {
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    if (method === MediaStateEvent.MediaStart)
      tellBoard(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START);
    if (method !== MediaStateEvent.MediaEnd && method !== MediaStateEvent.MediaError) return;
    endSound(store, source);
    store.audioMaterialPlayerSourceId = undefined;
    localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID, "");
    tellBoard(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH);
  });
}
