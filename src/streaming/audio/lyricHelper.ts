import { reaction } from "mobx";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType, BACKGROUND_MUSIC_SOURCE_NAME } from "#common/sources.ts";
import { files } from "#platform/desktop/page/files.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { type LyricLine, lineAt, readLyrics } from "#streaming/audio/lyricLines.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/**
 * The lyric helper shows the words of the background music as they are sung: from the file of that name
 * beside the song (.lrc). Of a song without one it shows the title.
 */
export const LYRICS_AT_FIRST = { text: "♪", font: { size: 48, flags: 1 }, align: "center" };
const KEY = "lyric-helper";

export function followLyrics(): () => void {
  let end: (() => void) | undefined;
  const stop = reaction(
    () => (helpers().length > 0 ? music() : undefined),
    (song) => {
      end?.();
      end = song && follow(song);
      if (!song) show(LYRICS_AT_FIRST.text);
    },
    { fireImmediately: true },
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
      show(lyrics.length > 0 ? `♪ ${lineAt(lyrics, pos / 1e6)}` : `♪ ${titleOf(address)}`);
    },
    { key: KEY },
  );
  const own = { key: KEY, type: NativeCallbackType.INPUT_MEDIA_POS };
  return () => song.UnsetMediaCallBack(song.bridge.GetUuidForNativeCallback(), [own]);
}

const sources = () =>
  rootStore().streaming.streamSdk?.scenes.flatMap((one) => one.getSourceListFlat());
const helpers = () => sources()?.filter(({ type }) => type === SourceType.LYRIC_HELPER) ?? [];
const music = () => sources()?.find(({ name }) => name === BACKGROUND_MUSIC_SOURCE_NAME);

function show(text: string): void {
  for (const helper of helpers())
    if (helper.settings["text"] !== text) helper.setSettings(JSON.stringify({ text }));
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

function titleOf(song: string): string {
  const name = song.split(/[\\/]/).at(-1) ?? "";
  return name.replace(/\?.*$/, "").replace(/\.\w+$/, "");
}
