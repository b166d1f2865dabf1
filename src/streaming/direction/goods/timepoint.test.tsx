import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { followTimepoint, showTimepointVideo } from "#streaming/direction/goods/timepoint.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const show = (itemId: string) =>
  showTimepointVideo({
    itemId,
    videoUrl: `http://films.localhost/${itemId}.mp4`,
    materialId: "",
  });

test("a film that the service names again goes on; the next one takes its place", () => {
  const store = createRootStore();
  const streamSdk = startTestEngine();
  store.streaming.streamSdk = streamSdk;
  featureSwitchStore.set("enableClientMixStreamVideo", true);
  const scene = streamSdk.addSceneByName("场景")!;
  addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
  followTimepoint(store);
  const film = () =>
    scene.sources.filter(({ type }) => type === SourceType.MEDIA).map(({ uuid }) => uuid);

  show("1");
  const first = film();
  expect(first).toHaveLength(1);
  show("1");
  expect(film()).toEqual(first);
  show("2");
  expect(film()).toHaveLength(1);
  expect(film()).not.toEqual(first);
  const second = film();
  show("2");
  expect(film()).toEqual(second);
});
