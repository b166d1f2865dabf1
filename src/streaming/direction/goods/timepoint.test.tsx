import { expect, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { StreamingState } from "#common/streamState.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import {
  askForTimepoint,
  followTimepoint,
  showTimepointVideo,
  startClock,
} from "#streaming/direction/goods/timepoint.ts";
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

/** A page, while he is on the air. */
function open() {
  const store = createRootStore();
  store.streaming.streamSdk = startTestEngine();
  store.streaming.streamSdk.addSceneByName("场景");
  store.streaming.currentLiveDetail = { id: "7" };
  main.report({ push: StreamingState.STREAMING_STARTED });
  return { clock: store.timepointStore, end: followTimepoint(store) };
}

test("how long he explains his goods is known to the next page, and only a service that has named them ends them by silence", async () => {
  const before = open();
  startClock("1", Date.now() - 59_500);
  before.end();
  const after = open();
  expect(after.clock.timepointSeconds).toBe(60);

  const question = vi.spyOn(liveRoomApi, "queryCurrentSpeaking");
  const isOver = async (answer: { itemId?: string }) => {
    question.mockResolvedValueOnce(answer);
    return (await askForTimepoint("7"))?.isOver;
  };
  expect([await isOver({}), await isOver({ itemId: "1" }), await isOver({})]).toEqual([
    false,
    false,
    true,
  ]);
  main.report({ push: StreamingState.STREAMING_STOPPED });
  after.end();
  const last = open();
  expect(last.clock.timepointSeconds).toBe(-1);
  last.end();
});
