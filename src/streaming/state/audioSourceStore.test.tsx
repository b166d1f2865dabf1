import { expect, test } from "vitest";

import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("a piece that ends while the page comes back is followed by the next one, not by the one after it", async () => {
  const { streaming, audioSourceStore } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  const urls = ["/a.mp3", "/b.mp3", "/c.mp3"];
  localStore.set(
    StoreKey.AUDIO_PLAYER_LIST,
    urls.map((url) => ({ name: url, url, length: 3 })),
  );
  const settings = { input: urls[0]! };
  const music = Source.make(streamSdk, { type: SourceType.MEDIA, name: "背景音乐", settings });
  streamSdk.addSceneByName("场景")!.addSource(music);
  const happens = async (method: MediaStateEvent) => {
    main.tell({ type: NativeCallbackType.INPUT_MEDIA, owner: music.uuid, info: { method } });
    await Promise.resolve();
  };
  main.report({ sources: { [music.uuid]: { media: MediaPlayState.ENDED } } });
  audioSourceStore.addAudioSourceCallback(music);
  await happens(MediaStateEvent.MediaNext); // the same end
  expect(music.settings["input"]).toBe(urls[1]);
  await happens(MediaStateEvent.MediaStart);
  await happens(MediaStateEvent.MediaNext);
  expect(music.settings["input"]).toBe(urls[2]);
});
