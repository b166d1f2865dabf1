import { makeAutoObservable } from "mobx";

import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { StoreKey } from "#common/storeKey.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { SceneStore } from "#streaming/sdk/services.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** The host's music and his sound effects: sources of the programme that windows of their own steer. */
export class AudioSourceStore implements SceneStore {
  audioPlayerSourceId: string | undefined = undefined;
  audioMaterialPlayerSourceId: string | undefined = undefined;
  /** How far the host's music is in its piece. */
  musicSeconds = 0;
  readonly #streamSdk: () => StreamSdk | undefined;

  constructor(streamSdk: () => StreamSdk | undefined) {
    this.#streamSdk = streamSdk;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get streamSdk(): StreamSdk | undefined {
    return this.#streamSdk();
  }

  setAudioPlayerSourceId(id: string | undefined): void {
    this.audioPlayerSourceId = id;
  }

  setAudioMaterialPlayerSourceId(id: string | undefined): void {
    this.audioMaterialPlayerSourceId = id;
  }

  setMusicSeconds(seconds: number): void {
    this.musicSeconds = seconds;
  }

  addAudioSourceCallback(source: Source): void {
    followMusic(this, source);
  }

  addAudioMaterialSourceCallback(source: Source): void {
    followSoundEffect(this, source);
  }
}

/** A piece that was put on and has not begun: whatever ends before it has been counted already. */
let isNextComing = false;

/** Plays the list on. */
function followMusic(store: AudioSourceStore, source: Source): void {
  /** Pieces one after another that could not be played. */
  let failures = 0;
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    const { MediaStart, MediaNext, MediaError } = MediaStateEvent;
    if (method === MediaStart) {
      isNextComing = false;
      failures = 0;
      store.setMusicSeconds(0);
    }
    if (method !== MediaError && (method !== MediaNext || isNextComing)) return;
    const list = playlist();
    if (method === MediaError) {
      toast.error(`无法播放：${list[placeOf(source)]?.name ?? ""}`);
      if (++failures >= list.length) return;
    }
    playNext(store, source);
  });
  // it has ended while there was no page
  const isOver = source.mediaState === MediaPlayState.ENDED && !isNextComing;
  if (isOver && placeOf(source) >= 0) playNext(store, source);
  source.SetMediaPosCallBack((text: string) => {
    const { pos = 0 } = (safeJsonParse(text) ?? {}) as { pos?: number };
    store.setMusicSeconds(Math.floor(pos / 1_000_000));
  });
}

/** Round and round: after the last piece comes the first. */
function playNext(store: AudioSourceStore, source: Source): void {
  const list = playlist();
  const next = list[(placeOf(source) + 1) % list.length];
  if (!next) return;
  isNextComing = true;
  localStore.set(StoreKey.AUDIO_PLAYER_PLAYING_INDEX, list.indexOf(next));
  // the host may arrange another scene meanwhile
  const music = store.streamSdk?.getSourceByUuid(source.uuid, true) ?? source;
  playPiece(music, next.url);
}

/** From its beginning, also when it is the one that plays. */
export function playPiece(music: Source, url: string): void {
  // one that is over is loaded again by the same settings
  const isHeard = music.settings["input"] === url && music.mediaState === MediaPlayState.PLAYING;
  if (isHeard) music.MediaRestart();
  else music.change({ is_local_file: false, input: url, is_url_file_replay: false });
}

const playlist = () => localStore.get(StoreKey.AUDIO_PLAYER_LIST) ?? [];

/** Of the piece that is heard: by its file, since the host may have taken others out of the list. */
export const placeOf = ({ settings }: Source): number =>
  playlist().findIndex(({ url }) => url === settings["input"]);

/** An effect is gone once it has been heard. */
function followSoundEffect(store: AudioSourceStore, source: Source): void {
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    if (method !== MediaStateEvent.MediaEnd && method !== MediaStateEvent.MediaError) return;
    store.streamSdk?.removeSource(source);
    store.setAudioMaterialPlayerSourceId(undefined);
    localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID, "");
  });
}
