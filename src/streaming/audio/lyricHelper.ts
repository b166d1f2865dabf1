import { compareShallow, reaction } from "mobx";

import { MediaPlayState } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType, BACKGROUND_MUSIC_SOURCE_NAME } from "#common/sources.ts";
import { files } from "#platform/desktop/page/files.ts";
import { Alignment } from "#platform/media/programme/programme.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { type LyricLine, lineAt, readLyrics } from "#streaming/audio/lyricLines.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const LOOK = { text: "", font: { size: 48, flags: 1 }, align: "center" };
/** Of the picture's height and width. */
const [FOOT, WIDEST] = [0.96, 0.9];
const KEY = "lyric-helper";

/** At the lower edge of the current scene, where the words grow upwards, until the host moves them. */
export function addLyrics(streamSdk: StreamSdk): void {
  const settings = streamSdk.getStreamSettings();
  const [width, height] = [Number(settings["base_width"]), Number(settings["base_height"])];
  const look = { ...LOOK, line_width: WIDEST * width };
  const helper = addOwnSource(SourceType.LYRIC_HELPER, "歌词助手", look);
  const place = { 对齐点: Alignment.BOTTOM, 位置: { x: width / 2, y: FOOT * height } };
  rootStore().streaming.displayPreview?.setSourceTransformInfo(helper, JSON.stringify(place));
}

/**
 * The helper shows the words of the background music as they are sung: from the file of that name beside the
 * song (.lrc). Of a song without one, and between two verses, viewers see nothing.
 */
export function followLyrics(): () => void {
  let end: (() => void) | undefined;
  const stop = reaction(
    // a helper that comes with a scene has the words of the song that was sung when it was kept
    () => [heardSong(), ...helpers().map(({ uuid }) => uuid)] as const,
    ([song, helper]) => {
      end?.();
      end = song && helper !== undefined ? follow(song) : undefined;
      if (!song) show("");
    },
    { fireImmediately: true, equals: compareShallow },
  );
  return () => {
    stop();
    end?.();
  };
}

function follow(song: Source): () => void {
  let address = "";
  let lyrics: readonly LyricLine[] = [];
  song.SetMediaPosCallBack(
    (text: string) => {
      const { pos = 0 } = (safeJsonParse(text) ?? {}) as { pos?: number };
      const { input } = song.settings as { input?: string };
      if (input !== undefined && input !== address) {
        address = input;
        lyrics = lyricsOf(address);
      }
      const line = lineAt(lyrics, pos / 1e6).trim();
      show(line && `♪ ${line}`);
    },
    { key: KEY },
  );
  const own = { key: KEY, type: NativeCallbackType.INPUT_MEDIA_POS };
  return () => song.UnsetMediaCallBack(song.bridge.GetUuidForNativeCallback(), [own]);
}

/** Whether the song that plays has words; of one without them viewers see nothing. */
export function hasLyrics(): boolean {
  const { input } = (music()?.settings ?? {}) as { input?: string };
  return input !== undefined && lyricsOf(input).length > 0;
}

const sources = () =>
  rootStore().streaming.streamSdk?.scenes.flatMap((one) => one.getSourceListFlat());
const helpers = () => sources()?.filter(({ type }) => type === SourceType.LYRIC_HELPER) ?? [];
const music = () => sources()?.find(({ name }) => name === BACKGROUND_MUSIC_SOURCE_NAME);

/** A song that waits keeps its words; one that is over, or could not be played, has none. */
function heardSong(): Source | undefined {
  const song = music();
  const { PLAYING, PAUSED } = MediaPlayState;
  return song?.mediaState === PLAYING || song?.mediaState === PAUSED ? song : undefined;
}

function show(text: string): void {
  for (const helper of helpers()) if (helper.settings["text"] !== text) helper.change({ text });
}

function lyricsOf(song: string): readonly LyricLine[] {
  if (/^https?:/i.test(song)) return [];
  try {
    const file = song.replace(/\.\w+$/, ".lrc");
    return files.exists(file) ? readLyrics(files.readText(file)) : [];
  } catch (error) {
    rendererLogger.info("[LyricHelper]no lyrics", error);
    return [];
  }
}
