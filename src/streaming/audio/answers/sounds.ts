/*
 * Plays the host's music and short effects through media sources in the programme, as their two
 * windows ask. Music keeps one source that is given one piece after another, while a new effect
 * replaces the source of the one before. The ids of both are kept in audioSourceStore, and the
 * source is looked up by id each time, because it may have been removed meanwhile. The same
 * lookups give the windows what they show: place and seconds for music, start and finish for
 * effects.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { MediaPlayState } from "#common/media.ts";
import { MonitoringType } from "#common/sound.ts";
import {
  SourceType,
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  INVISIBLE_SOURCE_MARK,
} from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { restoreMusicVolume } from "#streaming/audio/musicVolume.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { placeOf, playPiece } from "#streaming/state/audioSourceStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { ambientSounds, type PlayedSound } from "#windows/ambientSounds.ts";
import { musicPlayer } from "#windows/musicPlayer.ts";

/** The host's music: one source that plays what its window asks for. */
export const musicAnswers = answersTo(musicPlayer, {
  says: {
    [IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY]: ({ item }) => playMusic(item.url),
    // The engine is asked for only when the source is found, so deleting twice does no harm.
    [IpcChannel.EVENT_AUDIO_PLAYER_DELETE]() {
      const music = soundBy(rootStore().audioSourceStore.audioPlayerSourceId);
      if (music) startedEngine().removeSource(music);
    },
  },
});

/** Short sounds over the live: each is a source that goes when it has been heard. */
export const effectAnswers = answersTo(ambientSounds, {
  says: {
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY]: ({ item }) => playEffect(item),
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_PAUSE]: () => currentEffect()?.MediaPause(),
  },
});

const PLAYED = StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX;

export const shownSounds = [
  ...shownIn(musicPlayer, {
    [IpcChannel.EVENT_AUDIO_PLAYER_UPDATE_SECONDS]() {
      const { audioPlayerSourceId, musicSeconds } = rootStore().audioSourceStore;
      const music = soundBy(audioPlayerSourceId);
      const currentIndex = music ? placeOf(music) : -1; // he may have deleted it among the elements
      // Without a source or a place in the list the seconds are 0, even if musicSeconds still
      // holds the time of the last piece.
      return { seconds: currentIndex < 0 ? 0 : musicSeconds, currentIndex };
    },
  }),
  ...shownIn(ambientSounds, {
    // Playing gives the place here, and a source that is gone gives it under the finish message
    // below. A paused effect gives nothing in either, so it counts neither as started nor as
    // finished.
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START]: () =>
      currentEffect()?.mediaState === MediaPlayState.PLAYING ? lastEffect() : undefined,
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH]: () =>
      currentEffect() ? undefined : lastEffect(),
  }),
];

const currentEffect = () => soundBy(rootStore().audioSourceStore.audioMaterialPlayerSourceId);

/** Its place on the board; nothing while none has been heard. */
function lastEffect(): { currentIndex: number } | undefined {
  // Testing for a number and not for truth lets place 0, the first on the board, through.
  const currentIndex = localStore.get(PLAYED);
  return typeof currentIndex === "number" ? { currentIndex } : undefined;
}

/** Wherever it plays: the host may have changed the scene. */
const soundBy = (id = "") => rootStore().streaming.streamSdk?.getSourceById(id, true);

/**
 * An empty url never adds a source, but one that exists is still given it. A url that is not in
 * the stored list is played all the same, with -1 stored as its index.
 */
function playMusic(url: string): void {
  const { audioSourceStore } = rootStore();
  const music =
    soundBy(audioSourceStore.audioPlayerSourceId) ?? (url === "" ? undefined : addMusic());
  const list = localStore.get(StoreKey.AUDIO_PLAYER_LIST) ?? [];
  const index = list.findIndex((entry) => entry.url === url);
  localStore.set(StoreKey.AUDIO_PLAYER_PLAYING_INDEX, index);
  rendererLogger.info("[AudioPlayer]play audio", index);
  if (music) playPiece(music, url);
}

function addMusic(): Source {
  const { audioSourceStore } = rootStore();
  const music = addOwnSource(SourceType.MEDIA, BACKGROUND_MUSIC_SOURCE_NAME);
  // Stored at once, so that the next playMusic finds this source and does not add a second one.
  audioSourceStore.setAudioPlayerSourceId(music.id);
  music.executeTransition(); // what nobody hears cannot be played
  audioSourceStore.addAudioSourceCallback(music);
  music.shouldSaveToCache(false);
  restoreMusicVolume(music);
  return music;
}

/**
 * Only the same file, paused, goes on from where it stopped. Asked for again while it plays, it is
 * removed and starts from the beginning, as any other file does.
 */
function playEffect({ url, index }: PlayedSound): void {
  const current = currentEffect();
  const isPaused =
    current?.getPropertyAndSettingValueByName("local_file") === url &&
    current?.MediaGetState() === MediaPlayState.PAUSED;
  if (isPaused) rendererLogger.info("[AudioPlayer]play audio effect continue play");
  else if (current) startedEngine().removeSource(current);
  const effect = isPaused ? current : addEffect(url);
  // Stored before playing begins, since lastEffect reads it to tell the window which effect has
  // started.
  localStore.set(PLAYED, index);
  effect.MediaPlay();
}

function addEffect(path: string): Source {
  const { audioSourceStore } = rootStore();
  const name = `${INVISIBLE_SOURCE_MARK}${AMBIENT_SOUND_SOURCE_NAME}`;
  const effect = addOwnSource(SourceType.MEDIA, name);
  audioSourceStore.setAudioMaterialPlayerSourceId(effect.id);
  // The id is kept in localStore as well as in the store that currentEffect reads.
  localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID, effect.id);
  effect.executeTransition();
  audioSourceStore.addAudioMaterialSourceCallback(effect);
  effect.shouldSaveToCache(false);
  effect.setMonitoringType(MonitoringType.MONITOR_AND_OUTPUT);
  // Without looping the effect comes to an end by itself.
  effect.change({ is_local_file: true, local_file: path, looping: false });
  return effect;
}
