import { expect, onTestFinished, test } from "vitest";

import { MediaPlayState } from "#common/media.ts";
import { BACKGROUND_MUSIC_SOURCE_NAME, SourceType } from "#common/sources.ts";
import { followLyrics } from "#streaming/audio/lyricHelper.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("viewers read the words of a song only while it is sung or waits", async () => {
  const { streaming } = createRootStore();
  onTestFinished(followLyrics());
  const streamSdk = startTestEngine();
  const scene = streamSdk.addSceneByName("a");
  const add = (type: SourceType, name: string, settings = {}) => {
    const source = Source.make(streamSdk, { type, name, settings });
    scene?.addSource(source);
    return source;
  };
  const helper = add(SourceType.LYRIC_HELPER, "歌词助手", { text: "♪ last evening's" });
  streaming.streamSdk = streamSdk; // with the scenes of the last run
  await expect.poll(() => helper.settings.text).toBe("");

  const song = add(SourceType.MEDIA, BACKGROUND_MUSIC_SOURCE_NAME, { input: "/song.mp3" });
  const play = (media: MediaPlayState) => main.report({ sources: { [song.uuid]: { media } } });
  play(MediaPlayState.PLAYING);
  helper.change({ text: "♪ now" });
  play(MediaPlayState.PAUSED);
  expect(helper.settings.text).toBe("♪ now");
  play(MediaPlayState.ERROR);
  await expect.poll(() => helper.settings.text).toBe("");
});
