import { expect, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { StreamingState } from "#common/streamState.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { followTimepoint, showTimepointVideo } from "#streaming/direction/goods/timepoint.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const show = (itemId: string) =>
  showTimepointVideo({
    itemId,
    videoUrl: `http://films.localhost/${itemId}.mp4`,
    materialId: "",
  });

test("a film goes on when it is named again, and leaves for the next one or an answer, but no late one", async () => {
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
  store.timepointStore.reset(); // the page was lost
  show("2");
  expect(film()).toEqual(second);

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  featureSwitchStore.set("enableClientMixStreamVideoTimer", true);
  const question = vi.spyOn(liveRoomApi, "queryCurrentSpeaking").mockResolvedValue({});
  question.mockImplementationOnce(() => {
    show("3"); // while the answer is on its way
    return Promise.resolve({});
  });
  store.streaming.currentLiveDetail = { id: "7" };
  main.report({ push: StreamingState.STREAMING_STARTED });
  await vi.advanceTimersByTimeAsync(5000);
  expect(film()).toHaveLength(1);
  expect(film()).not.toEqual(second);
  await vi.advanceTimersByTimeAsync(5000);
  expect(film()).toEqual([]);
  vi.useRealTimers();
});
