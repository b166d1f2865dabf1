/*
 * Checks the message router from outside: a message is delivered as if from an editor window, and
 * the test reads the change in the engine and the messages posted back. The store and the engine
 * are made once and shared by the tests, so sources from one test are still there in the next. The
 * posted messages, the timers and the routes are renewed around each test. Replies come after a
 * delay, so a test must advance the fake clock before it reads them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { FilterListAction } from "#common/filterListAction.ts";
import { BEAUTY_FILTER } from "#common/filterTypes.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sourceType.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { Source } from "#engine/models/source.ts";
import { startTestEngine } from "#engine/testEngine.ts";
import { fakeHost } from "#renderer/base/fakeHost.ts";
import { localStore } from "#renderer/base/stores.ts";
import { createRootStore } from "#streaming/app/rootStore.tsx";
import { routeChildWindowMessages } from "#streaming/app/router/messageRouter.ts";
import { addSource } from "#streaming/direction/addSources.ts";

const { streaming } = createRootStore();
const engine = startTestEngine();
streaming.streamSdk = engine;
engine.addSceneByName("场景");

const EDITOR = 4;
/**
 * Delivered on the channel the router listens to; fromId is the window a reply should go to.
 */
const ask = (event: string, payload: unknown) =>
  fakeHost.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, {
    event,
    payload,
    fromId: EDITOR,
    targetId: 1,
  });
/** What the asking window has heard, by event. */
const heard = () =>
  fakeHost.posted
    .filter(([channel]) => channel === IpcChannel.SEND_TO_WINDOW_BY_ID)
    .map(([, message]) => message as { targetId: number; event: string; payload: object });
const add = (type: SourceType, name: string, settings = {}) =>
  addSource(engine, streaming, type, name, settings);
const settingsOf = (source: Source) => JSON.parse(source.getSettings() ?? "") as object;

let end = () => {};
beforeEach(() => {
  vi.useFakeTimers();
  // Emptied in place, so that the fake host and heard() go on using the same array.
  fakeHost.posted.length = 0;
  end = routeChildWindowMessages();
});
afterEach(() => {
  // Ends the routes, or the next test's messages would be handled by two routers.
  end();
  vi.useRealTimers();
});

test("a picture takes its file's name, and its editor hears how it is now", () => {
  const source = add(SourceType.IMAGE, "图片2");
  const newSetting = JSON.stringify({ file: "/pictures/vase.png" });
  ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: source.id, newSetting });
  expect(source.name).toBe("vase.png");
  expect(settingsOf(source)).toMatchObject({ local_file: "/pictures/vase.png" });
  // The source has changed by now, but the editor hears of it only after the clock has moved on.
  expect(heard()).toEqual([]);
  vi.advanceTimersByTime(200);
  expect(heard()).toMatchObject([
    {
      targetId: EDITOR,
      event: IpcChannel.EVENT_UPDATE_SOURCE_SETTING,
      payload: { sourceId: source.id, newSetting: source.getSettings() },
    },
  ]);
});

test("what is gone is left alone: no answer, no failure", () => {
  const gone = { sourceId: "gone", newSetting: "{}", filter: { name: "美颜美型" } };
  for (const event of [
    IpcChannel.EVENT_UPDATE_SOURCE_SETTING,
    IpcChannel.EVENT_DELETE_SOURCE_SETTING,
    IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK,
    IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM,
    IpcChannel.EVENT_FILTER_ACTION,
    IpcChannel.EVENT_CREATE_FILTER,
    "constructor",
  ]) {
    ask(event, gone);
    ask(event, null);
  }
  // Time enough for a delayed reply to show itself, were there one.
  vi.advanceTimersByTime(5000);
  expect(heard()).toEqual([]);
});

test("a slide show is hidden as long as it has no pictures", () => {
  // The copying of slide pictures is answered with an empty list, so no real files are needed.
  fakeHost.answer(IpcChannel.EVENT_SLIDER_IMAGE_COPY, () => []);
  const slides = add(SourceType.SLIDERSHOW, "幻灯片", { files: [{ value: "/a.png" }] });
  const show = (files: string[]) => {
    const newSetting = JSON.stringify({ files: files.map((value) => ({ value })) });
    ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: slides.id, newSetting });
    return slides.visible;
  };
  // The array is filled from left to right, so the steps run in order: emptied and hidden, filled
  // and shown, then given another picture and still shown.
  expect([show([]), show(["/a.png"]), show(["/b.png"])]).toEqual([false, true, true]);
});

test("a reset face gets the service's looks, and all other editors see them", () => {
  // The stored defaults hold two groups. Only the face values belong in the beauty filter, and
  // waist is there to prove that the other group stays out.
  localStore.set(StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING, {
    meiyanShape: { thinFace: 0.3 },
    meitiShape: { waist: 0.2 },
  });
  const camera = add(SourceType.CAMERA, "摄像头");
  const filter = camera.filters.find(({ type }) => type === BEAUTY_FILTER);
  ask(IpcChannel.EVENT_FILTER_ACTION, {
    sourceId: camera.id,
    filter: { name: filter?.name, setting: { resetPyxoBeautyCount: 1 } },
    action: FilterListAction.UPDATE,
    needCallback: true,
  });
  // The broadcast names the asking editor in filterContainerID, while that editor gets its own
  // reply, checked below.
  expect(fakeHost.posted).toContainEqual([
    IpcChannel.SEND_TO_WINDOW_BY_TYPE,
    expect.objectContaining({
      event: WindowEvent.EVENT_UPDATE_FILTER_CONFIG,
      filterContainerID: [EDITOR],
    }),
  ]);
  // The reply to the asking window is delayed; after this it must carry the settings the filter
  // holds now.
  vi.advanceTimersByTime(1000);
  const newSetting = filter?.GetSettings() ?? "";
  expect(JSON.parse(newSetting)).toMatchObject({ thinFace: 0.3 });
  expect(newSetting).not.toContain("waist");
  expect(heard()).toMatchObject([{ payload: { filterId: filter?.id, newSetting } }]);
});
