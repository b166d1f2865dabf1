/*
 * Runs the real engine model on the test line of `main` and checks what a workbench would see of
 * it. Before each test a new engine starts with one scene of its own, and `add` puts sources into
 * whichever scene is current. Events go in through `main.tell` or `main.report`, and what the
 * engine has asked for is read from `main.asked`. Most checks of events and selection first await
 * a resolved promise, so that pending microtasks have run. `main` is shared by the engines of the
 * page, which lets some tests destroy one engine and look for its scenes in the next.
 */
import { beforeEach, expect, test, vi } from "vitest";

import { BEAUTY_FILTER, CLUT_FILTER, GREEN_SCREEN_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { ImageCallbackEvent, ImageLoadFailReason, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import {
  SourceType,
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  INVISIBLE_SOURCE_MARK,
} from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { configLocalStore } from "#renderer/base/stores.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { VolControl } from "#streaming/sdk/models/volControl.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { main, noStore, startTestEngine } from "#streaming/sdk/testEngine.ts";

/**
 * Tests that need another engine put it here, so that the helpers and the clean-up work on the
 * newest one.
 */
let streamSdk: StreamSdk;
beforeEach(() => {
  streamSdk = startTestEngine();
  // Destroying an engine leaves its scenes alone, so a random name keeps this scene apart from
  // those of earlier tests.
  streamSdk.addSceneByName(`scene ${Math.random()}`);
  // Vitest runs the returned function after the test; it reads the variable only then and so ends
  // the engine that the test started last.
  return () => streamSdk.destroy();
});

/**
 * Goes into the scene that is current at the time of the call, so a test that adds or copies
 * scenes has to mind the order.
 */
function add(type: SourceType, name = "source"): Source {
  const source = new Source(streamSdk, type, name);
  streamSdk.getCurrentScene()?.addSource(source);
  return source;
}

const filterTypes = (source: Source | undefined) => source?.filters.map(({ type }) => type);

test("a mixer's channel ends when its source is removed", async () => {
  const source = add(SourceType.MEDIA);
  const control = new VolControl(source);
  const ended: string[] = [];
  // The uuid is read when the callback runs, so the control must still know it then; a second call
  // would make the list too long.
  control.onInvalid(() => ended.push(control.uuid));
  streamSdk.getCurrentScene()?.removeSource(source);
  await Promise.resolve();
  expect(ended).toEqual([source.uuid]);
});

test("a selected source is known as such, and others listen beside it", async () => {
  const source = add(SourceType.MEDIA);
  // One list takes both kinds of event, so the check below also fixes their order and shows that
  // neither comes twice.
  const heard: unknown[] = [];
  source.onSelectionChange((selected) => heard.push(selected));
  source.SetMediaStateCallBack((event) => heard.push(event), { key: "player" });
  source.setSelected(true);
  const info = { method: "MediaEnd" };
  main.tell({ type: NativeCallbackType.INPUT_MEDIA, owner: source.uuid, info });
  await Promise.resolve();
  expect(heard).toEqual([true, info]);
  expect(streamSdk.getSelectedSource()).toBe(source);
});

test("the host is told of a broken film that he has chosen, in this run or for an element of an earlier one, until it plays another file", async () => {
  // What is on show at the moment: `error` puts a text in and `close` takes it out again.
  const told = new Set<string>();
  // The toast is handed over when an engine starts, so each new engine needs it again; the set
  // outlives them and gathers from both.
  const restart = () => {
    streamSdk.destroy();
    streamSdk = startTestEngine({
      toast: { info() {}, error: (text) => told.add(text), close: (text) => told.delete(text) },
    });
  };
  restart();
  // Kept in a variable because the scene has to be found by it after the restart.
  const name = `scene ${Math.random()}`;
  streamSdk.addSceneByName(name);
  const film = add(SourceType.MEDIA, "film");
  // Speaks for the film by the uuid it had in the first engine. This reaches the restored element
  // as well, since sources keep their uuids over a restart. The promise gives callers something to
  // await before they look at `told`.
  const tell = (method: MediaStateEvent) => {
    main.tell({ type: NativeCallbackType.INPUT_MEDIA, owner: film.uuid, info: { method } });
    return Promise.resolve();
  };
  await tell(MediaStateEvent.MediaError);
  expect([...told]).toEqual(["检测到您添加的视频加载失败，请调整后再重试"]);
  await tell(MediaStateEvent.MediaStartRendering);
  expect([...told]).toEqual([]);

  // From here the film comes from an earlier run: its first error stays silent, and the same error
  // is told once the input has changed.
  restart();
  await streamSdk.restoreSceneCacheOrAutoSource(noStore);
  const restored = streamSdk.findSceneByName(name)?.findSourceByName("film");
  await tell(MediaStateEvent.MediaError); // missing files have a dialog of their own
  expect([...told]).toEqual([]);
  // If the film had not been found, the change would be skipped and the last check would fail on
  // an empty set.
  restored?.change({ input: "/films/broken.mp4" });
  await tell(MediaStateEvent.MediaError);
  expect([...told]).toHaveLength(1);
});

test("the host is told of a damaged picture, too", async () => {
  const error = vi.fn();
  // The engine from the set-up has no toast to watch, so it gives way to one that has.
  streamSdk.destroy();
  streamSdk = startTestEngine({ toast: { info() {}, error, close() {} } });
  streamSdk.addSceneByName("scene");
  const info = {
    method: ImageCallbackEvent.SourceLoadFailed,
    params: ImageLoadFailReason.FileCorruption,
  };
  // The picture is made while the message is being put together, so it is in the scene before the
  // message goes out.
  main.tell({ type: NativeCallbackType.INPUT_IMAGE, owner: add(SourceType.IMAGE).uuid, info });
  await Promise.resolve();
  expect(error).toHaveBeenCalledWith("检测到您添加的图片加载失败，请调整后再重试");
});

test("a source that two scenes show is selected in one, and outlives its removal there", async () => {
  const source = add(SourceType.MEDIA);
  source.setSelected(true);
  await Promise.resolve();
  const scene = streamSdk.getCurrentScene() as Scene;
  const copy = streamSdk.copyScene(scene, noStore) as Scene;
  // A model of its own beside `source`: the checks below find the two with different flags.
  const inCopy = copy.sources[0] as Source;
  // A function, because the flags change between the checks and have to be read anew for each.
  const selected = () => [source.selected, inCopy.selected];

  await Promise.resolve();
  expect(selected()).toEqual([false, false]);
  // Goes back to the first scene before selecting there, since the copy has been made in the
  // meantime.
  streamSdk.setCurrentScene(scene);
  source.setSelected(true);
  await Promise.resolve();
  expect(selected()).toEqual([true, false]);

  // The flag of `source` has to fall from true to false after its twin is gone, which shows that
  // the removal did not cut it off.
  copy.removeSource(inCopy);
  source.setSelected(false);
  await Promise.resolve();
  expect(selected()).toEqual([false, false]);
});

test("the host's music goes with him from scene to scene, as he has left it", () => {
  const scene = streamSdk.getCurrentScene() as Scene;
  const film = add(SourceType.MEDIA);
  const music = add(SourceType.MEDIA, BACKGROUND_MUSIC_SOURCE_NAME);
  music.setUneditable(true);
  music.setVisible(false);
  // One source in each scene means that the film stayed in `there` and the music is found in
  // `here` alone, still hidden.
  const isWith = (here: Scene, there: Scene) => {
    expect([here, there].map((each) => each.getSourceList().length)).toEqual([1, 1]);
    expect(here.sources).toEqual([music]);
    expect(music.visible).toBe(false);
  };
  const next = streamSdk.addSceneByName(`next ${Math.random()}`) as Scene;
  isWith(next, scene);
  streamSdk.removeSceneByName(scene.name);
  expect(streamSdk.getCurrentScene()).toBe(next);

  // `next` held nothing but the music, so counts of 1 and 0 show that it was moved to the copy and
  // not doubled.
  const copy = streamSdk.copyScene(next, noStore) as Scene;
  expect([copy, next].map((each) => each.getSourceList().length)).toEqual([1, 0]);
  expect(film.scene).toBe(scene);
});

test("a group that two scenes show can be removed from both", () => {
  const scene = streamSdk.getCurrentScene() as Scene;
  scene.addGroupSource(add(SourceType.MEDIA));
  const copy = streamSdk.copyScene(scene, noStore) as Scene;
  // The copy is emptied first, so the second turn clears a group that has already been removed
  // elsewhere.
  for (const each of [copy, scene]) {
    each.clearSources();
    expect(each.getSourceList()).toEqual([]);
  }
});

test("the beauty filter is known by the names of its remote configuration", () => {
  configLocalStore.set(StoreKey.CONFIG_LOCAL_CAMERA_PYXO, { ThinFace: "Slim" });
  const beauty = add(SourceType.CAMERA).filters.find(({ type }) => type === BEAUTY_FILTER);
  // Deleted before the filter is used: it must have taken over the names by the time `add`
  // returns. Later tests also get no renamed properties this way.
  configLocalStore.delete(StoreKey.CONFIG_LOCAL_CAMERA_PYXO);
  // 0.5 goes in as "Slim", lies in the bridge as "ThinFace" and comes out as "Slim" again.
  beauty!.SetSettings('{"Slim":0.5}');
  expect(JSON.parse(beauty!.bridge.GetSettings()!)).toMatchObject({ ThinFace: 0.5 });
  expect(JSON.parse(beauty!.GetSettings()!)).toMatchObject({ Slim: 0.5 });
  expect(beauty!.GetProperty()).toContain('"name":"Slim"');
});

test("the next engine has the same scenes, groups and filters", async () => {
  const camera = add(SourceType.CAMERA, "camera");
  streamSdk.getCurrentScene()?.addGroupSource(camera);
  add(SourceType.TEXT, "text").shouldSaveToCache(false);
  add(SourceType.MEDIA, `${INVISIBLE_SOURCE_MARK}${AMBIENT_SOUND_SOURCE_NAME}`); // ends with its page
  expect(filterTypes(camera)).toEqual([CLUT_FILTER, BEAUTY_FILTER, GREEN_SCREEN_FILTER]);
  // whether the host may use image enhancement is not known yet: its filter stays
  camera.createFilter(PUHUI_FILTER, "画质增强");
  // Read before the restart, after which the variable stands for another engine.
  const name = streamSdk.getCurrentScene()?.name ?? "";
  camera.setSelected(true);

  streamSdk.destroy();
  streamSdk = startTestEngine();
  await streamSdk.restoreSceneCacheOrAutoSource(noStore);
  const scene = streamSdk.findSceneByName(name);
  // The camera is not listed because it lies inside the group "分组", and the sound with the
  // invisible mark has not come back.
  expect(scene?.sources.map((source) => source.name)).toEqual(["text", "分组"]);
  const restored = scene?.findSourceByName("camera");
  expect([restored?.uuid, restored?.id]).toEqual([camera.uuid, camera.id]);
  expect(filterTypes(restored)).toEqual(filterTypes(camera));
  // what belongs to one live only is still gone after the next start
  expect(scene?.sources.map((source) => source.getLocalSaved())).toEqual([false, true]);
  // `destroy` made the old models let go of their sources, so this checks that the restored one
  // hears of its selection.
  restored?.setSelected(true);
  await Promise.resolve();
  expect(restored?.selected).toBe(true);
});

test("the window follows the push, not the recorder", async () => {
  const heard: unknown[] = [];
  streamSdk.onStreamingStatusChange((status, before) => heard.push([before, status]));
  const { STREAMING_STARTING, RECORDING_STARTED, STREAMING_STARTED } = StreamingState;
  const states = [STREAMING_STARTING, RECORDING_STARTED, STREAMING_STARTED];
  for (const state of states) {
    main.tell({ type: NativeCallbackType.STREAM_STATE, owner: "", info: { state } });
  }
  await Promise.resolve();
  // The recorder's state lies between the two pushes but is neither told nor remembered: the
  // second change still starts from STREAMING_STARTING.
  expect(heard).toEqual([
    [StreamingState.STREAMING_STOPPED, StreamingState.STREAMING_STARTING],
    [StreamingState.STREAMING_STARTING, StreamingState.STREAMING_STARTED],
  ]);
});

test("a push that goes on stays where it is, whichever place the service names next, and one refusal sends none astray", async () => {
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo")
    .mockResolvedValue({ pushAddress: "rtmp://reserve" })
    .mockRejectedValueOnce("忙"); // a place that nobody has named takes no push
  // Requests of earlier engines are in the same list, so it is emptied before this test counts its
  // own.
  main.asked.length = 0;
  streamSdk.setStreamInfo("7", {}, undefined, undefined);
  // With the push running, `goesOn` skips the question for an address. In the second turn nothing
  // runs, and the reserve address can only come from asking again after the refusal.
  for (const isPushing of [true, false]) {
    main.report({ isPushing });
    await streamSdk.startStreaming({ word: 1, goesOn: true });
  }
  const pushes = main.asked.filter(([name]) => name === "startPush");
  // `expect.anything()` does not match undefined, so the first push passes whether its address is
  // absent or undefined.
  expect(pushes.map(([, options]) => options)).toEqual([
    expect.not.objectContaining({ address: expect.anything() }),
    expect.objectContaining({ address: "rtmp://reserve" }),
  ]);
});
