import { MediaStateEvent } from "#common/sources/mediaStateEvent.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import type { Source } from "#engine/models/source.ts";
import { host } from "#platform/desktop/page/host.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

/** The host's music and his sound effects: sources of the programme that windows of their own steer. */

/** Plays the list on, and shows the player where it stands. */
export function followMusic(store: StreamingStore, source: Source): void {
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    if (method !== MediaStateEvent.MediaNext) return;
    const list = localStore.get<{ url: string }[]>(StoreKey.AUDIO_PLAYER_LIST) ?? [];
    if (list.length === 0) return;
    const playing = Number(localStore.get(StoreKey.AUDIO_PLAYER_PLAYING_INDEX) ?? 0);
    const next = (playing + 1) % list.length;
    localStore.set(StoreKey.AUDIO_PLAYER_PLAYING_INDEX, next);
    const settings = { is_local_file: false, input: list[next]?.url, is_url_file_replay: false };
    // the host may arrange another scene meanwhile
    store.streamSdk?.getSourceByUuid(source.uuid, true)?.setSettings(JSON.stringify(settings));
  });
  source.SetMediaPosCallBack((text: string) => {
    const { pos = 0 } = (safeJsonParse(text) ?? {}) as { pos?: number };
    tell(store, StoreKey.AUDIO_PLAYER_WINDOW_ID, IpcChannel.EVENT_AUDIO_PLAYER_UPDATE_SECONDS, {
      seconds: Math.floor(pos / 1_000_000),
      currentIndex: localStore.get(StoreKey.AUDIO_PLAYER_PLAYING_INDEX),
    });
  });
}

/** An effect is gone once it has been heard. */
export function followSoundEffect(store: StreamingStore, source: Source): void {
  const report = (event: IpcChannel) =>
    tell(store, StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID, event, {
      currentIndex: localStore.get(StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX),
    });
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    if (method === MediaStateEvent.MediaStart) report(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START);
    if (method !== MediaStateEvent.MediaEnd) return;
    store.streamSdk?.removeSource(source);
    store.audioMaterialPlayerSourceId = undefined;
    localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID, "");
    report(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH);
  });
}

function tell(store: StreamingStore, window: StoreKey, event: IpcChannel, payload: object): void {
  const targetId = localStore.get(window);
  if (!targetId) return;
  const fromId = store.currentWebContentId;
  host.post(IpcChannel.SEND_TO_WINDOW_BY_ID, { targetId, fromId, event, payload });
}
