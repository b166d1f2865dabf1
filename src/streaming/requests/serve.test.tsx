import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { BEAUTY_FILTER, COLOR_KEY_FILTER, FilterListAction } from "#common/filters.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import {
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  SourceType,
} from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { LARGEST_FILM } from "#platform/media/programme/films.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  featureSwitchStore,
  localStore,
  sourceEditStore,
  tempFileStore,
} from "#renderer/base/stores.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { decorateForGoods } from "#streaming/direction/answers/aiDecoration.ts";
import { openSourceEditWindow } from "#streaming/direction/editors/editWindows.ts";
import { showProductCard } from "#streaming/direction/goods/pushedCards.ts";
import { aiDecorationStore } from "#streaming/direction/greenScreen/aiDecorationStore.ts";
import { tryRemoveSource } from "#streaming/direction/layers/removeSource.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { showScene } from "#streaming/direction/scenes/scenes.ts";
import { behindDoor } from "#streaming/requests/pictureDoor.ts";
import { answers, routeChildWindowMessages } from "#streaming/requests/serve.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { aiDecoration, AiDecorateStatus, AiDecorateTriggerType } from "#windows/aiDecoration.ts";
import type { WindowContract } from "#windows/contract.ts";
import { type CameraFilter, effectMaterial } from "#windows/props.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

const { streaming, audioSourceStore } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
streamSdk.addSceneByName("场景");

const EDITOR = 4;
const ask = (event: string, payload: unknown) =>
  fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, {
    event,
    payload,
    fromId: EDITOR,
    targetId: 1,
  });
/** From now on the asking window is one of these and shows this. */
const openIn = ({ type, shows }: WindowContract, pageData = {}) =>
  ask(IpcChannel.EVENT_CHILD_WINDOW_MOUNTED, {
    pageName: type,
    events: Object.keys(shows ?? {}),
    pageData,
  });
/** What the asking window has heard, by event. */
const heard = () =>
  fakeShell.posted
    .filter(([channel]) => channel === IpcChannel.SEND_TO_WINDOW_BY_ID)
    .map(([, message]) => message as { targetId: number; event: string; payload: object });
const add = (type: SourceType, name: string, settings = {}) =>
  addSource(streamSdk, type, name, settings);
const settingsOf = (source: Source) => JSON.parse(source.getSettings() ?? "") as object;

let end = () => {};
beforeEach(() => {
  vi.useFakeTimers();
  fakeShell.posted.length = 0;
  end = routeChildWindowMessages();
});
afterEach(() => {
  end();
  vi.useRealTimers();
});

test("whatever a window may say or ask has an answer", () => {
  const files = import.meta.glob<Record<string, unknown>>(
    ["../../windows/**/*.ts", "!../../windows/mainContract.ts"],
    { eager: true },
  );
  const words = Object.entries(files).flatMap(([file, module]) =>
    Object.values(module).flatMap((exported) => {
      const { says = {}, asks = {} } = Object(exported) as Partial<WindowContract>;
      return Object.keys({ ...says, ...asks }).map((event) => ({ file, event }));
    }),
  );
  expect(words.length).toBeGreaterThan(100);
  const known = new Set(answers.map(({ event }) => event));
  expect(words.filter(({ event }) => !known.has(event))).toEqual([]);
});

test("a picture takes its file's name, and its editor hears how it is now", () => {
  const source = add(SourceType.IMAGE, "图片2");
  openIn(sourceEdit, { sourceId: source.id });
  const newSetting = JSON.stringify({ file: "/pictures/vase.png" });
  ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: source.id, newSetting });
  expect(source.name).toBe("vase.png");
  expect(settingsOf(source)).toMatchObject({ local_file: "/pictures/vase.png" });
  vi.advanceTimersByTime(200);
  expect(heard().at(-1)).toMatchObject({
    targetId: EDITOR,
    event: IpcChannel.EVENT_UPDATE_SOURCE_SETTING,
    payload: { sourceId: source.id, newSetting: source.getSettings() },
  });
});

test("a picture or film that got no file goes with its editor", () => {
  const sources = [
    add(SourceType.IMAGE, "图片"),
    add(SourceType.MEDIA, "视频", { input: "/a.mp4" }),
  ];
  for (const source of sources)
    ask(IpcChannel.EVENT_DELETE_SOURCE_SETTING, {
      sourceId: source.id,
      newSetting: source.getSettings(),
    });
  expect(sources.map(({ id }) => streamSdk.getSourceById(id)?.name)).toEqual([undefined, "视频"]);
  streamSdk.getCurrentScene()?.clearSources();
});

const edit = (name: string, settings = {}) => {
  const text = add(SourceType.TEXT, name, settings);
  openSourceEditWindow(text);
  return text;
};

test("an element that the host has not begun goes when another scene or element takes its editor away", () => {
  const scene = streamSdk.getCurrentScene();
  const isThere = (source: Source) => streamSdk.getSourceById(source.id, true) !== undefined;
  const [empty, shown, next] = [edit("文本"), edit("文本2", { text: "八点" }), edit("文本3")];
  openSourceEditWindow(next); // once more
  expect([empty, shown, next].map(isThere)).toEqual([false, true, true]);
  showScene(() => streamSdk.addSceneByName("下一个"));
  expect(isThere(next)).toBe(false);

  const begun = edit("文本4");
  sourceEditStore.set("historyEditText", { sourceId: begun.id, content: "九" });
  showScene(() => streamSdk.setCurrentScene(scene));
  expect([begun, shown].map(isThere)).toEqual([true, true]);
  sourceEditStore.delete("historyEditText");
  scene?.clearSources();
});

test("a film above the service's limit never comes into the picture", () => {
  featureSwitchStore.set("localMediaMaxSize", 10);
  const sizes: Record<string, number> = {
    "/short.mp4": 10 * 1024 ** 2,
    "/long.mp4": 11 * 1024 ** 2,
  };
  fakeShell.answer("desktop:files", (wish, path) =>
    wish === "exists" ? true : { size: sizes[path as string] },
  );
  const film = add(SourceType.MEDIA, "视频");
  const shown = ["/long.mp4", "/short.mp4", "/long.mp4"].map((input) => {
    ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, {
      sourceId: film.id,
      newSetting: JSON.stringify({ input }),
    });
    return (settingsOf(film) as { input?: string }).input;
  });
  streamSdk.getCurrentScene()?.removeSource(film);
  expect(shown).toEqual(["", "/short.mp4", "/short.mp4"]);
});

test("a film's element waits without its editor for the smaller film, and goes when there is none", async () => {
  featureSwitchStore.set("localMediaMaxSize", 10);
  fakeShell.answer("desktop:files", (wish, path) =>
    wish === "exists" ? true : { size: path === "/long.mp4" ? 11 * 1024 ** 2 : 1 },
  );
  main.answers["filmFigures"] = { bitrate: 2 * LARGEST_FILM.bitrate };
  const inputWith = async (smaller: string, next?: string) => {
    main.answers["smallerFilm"] = smaller;
    const film = add(SourceType.MEDIA, "视频");
    for (const input of ["/long.mp4", ...(next ? [next] : [])]) {
      const newSetting = JSON.stringify({ input });
      ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: film.id, newSetting });
    }
    const left = { sourceId: film.id, newSetting: film.getSettings() };
    ask(IpcChannel.EVENT_DELETE_SOURCE_SETTING, left);
    await expect.poll(() => dialogStore.confirmData?.title).toContain("一键压缩");
    expect(streamSdk.getSourceById(film.id)).toBe(film);
    dialogStore.hideConfirm("confirm");
    await vi.advanceTimersByTimeAsync(1000);
    return streamSdk.getSourceById(film.id)?.settings["input"];
  };
  expect([await inputWith("/small.mp4"), await inputWith("")]).toEqual(["/small.mp4", undefined]);
  expect(await inputWith("/small.mp4", "/other.mp4")).toBe("/other.mp4"); // he has not waited for it
  streamSdk.getCurrentScene()?.clearSources();
});

test("a decorated room lies behind the camera of the scene that is shown, and goes from all of them", async () => {
  const layers = () =>
    streamSdk.getCurrentScene()?.sources.map(({ name, settings }) => settings["input"] ?? name);
  const choose = async (url: string) => {
    const sourceInfo = [{ uniqueKey: url, title: url, url }];
    ask(IpcChannel.EVENT_AI_DECORATE_BG, { sourceInfo });
    await vi.advanceTimersByTimeAsync(1000);
    return layers();
  };
  const scene = streamSdk.addSceneByName("装修")!;
  expect(await choose("/a.png")).toEqual([]); // nobody is there
  add(SourceType.CAMERA, "一号");
  expect(await choose("/a.png")).toEqual(["一号", "/a.png"]);
  const copy = streamSdk.copyScene(scene, audioSourceStore)!;
  expect(await choose("/b.png")).toEqual(["一号", "/b.png"]);
  streamSdk.addSceneByName("另一台");
  add(SourceType.CAMERA, "二号");
  expect(await choose("/b.png")).toEqual(["二号", "/b.png"]);
  streamSdk.setCurrentScene(scene);
  expect(await choose("/b.png")).toEqual(["一号", "/b.png"]);
  ask(IpcChannel.EVENT_AI_DECORATE_ENABLE, { status: AiDecorateStatus.CLOSE });
  const rest = [scene, copy].map(({ sources }) => sources.map(({ name }) => name));
  expect(rest).toEqual([["一号"], ["一号"]]);
});

/** The room that is there then, and what its window is told. */
const explain = (itemId: string) => {
  decorateForGoods(itemId);
  vi.advanceTimersByTime(1000);
  const marked = heard().findLast(({ event }) => event === IpcChannel.EVENT_AI_DECORATE_BG);
  return [aiDecorationStore.aiDecorateBgInfo?.url, marked?.payload];
};

test("goods that are explained bring the room that was made for them, as long as the host lets them", () => {
  const rooms = ["1001", "1002"].map((itemId) => {
    const url = `/${itemId}.png`;
    return { uniqueKey: itemId, title: itemId, url, itemId };
  });
  streamSdk.addSceneByName("讲解");
  add(SourceType.CAMERA, "主机位");
  openIn(aiDecoration);
  ask(IpcChannel.EVENT_AI_DECORATE_BG_LIST, rooms);
  expect(explain("1001")).toEqual([undefined, { sourceInfo: [] }]); // it is off
  ask(IpcChannel.EVENT_AI_DECORATE_ENABLE, { status: AiDecorateStatus.OPEN });
  expect(explain("1002")).toEqual(["/1002.png", { sourceInfo: [rooms[1]] }]);
  expect(explain("1003")[0]).toBe("/1002.png"); // without a room of their own
  localStore.set(StoreKey.AI_DECORATE_TRIGGER_TYPE, AiDecorateTriggerType.HAND_MOVE);
  expect(explain("1001")[0]).toBe("/1002.png");
  localStore.delete(StoreKey.AI_DECORATE_TRIGGER_TYPE);
  ask(IpcChannel.EVENT_AI_DECORATE_ENABLE, { status: AiDecorateStatus.CLOSE });
});

test("the card that he shows by hand stays beside that of the goods which he explains", () => {
  const scene = streamSdk.addSceneByName("信息卡")!;
  const cards = () => scene.sources.map(({ settings }) => settings["input"]);
  const url = "http://a.example/own.png";
  ask("CHOOSE_CARD", { card: { uniqueKey: url, title: "", url }, isNow: true });
  const goods = { liveId: "1", itemId: "1001" };
  const picUrl = "http://a.example/1001.png";
  showProductCard({ ...goods, effectiveTime: 1, infoCards: [{ picUrl }] });
  decorateForGoods("1001");
  expect(new Set(cards())).toEqual(new Set([picUrl, url]));
  showProductCard({ ...goods, effectiveTime: 2 });
  decorateForGoods(undefined);
  expect(cards()).toEqual([url]);
  ask("CHOOSE_CARD", { card: null, isNow: true });
  expect(cards()).toEqual([]);
});

/** The prop and two values of the effect that its window was told last. */
const wornInWindow = () => {
  vi.advanceTimersByTime(100);
  const told = Object.assign({}, ...heard().map(({ payload }) => payload)) as {
    mediaAIPath: string;
    currentFilters: CameraFilter[];
  };
  const effect = told.currentFilters.find(({ type }) => type === COLOR_KEY_FILTER);
  const values = JSON.parse(effect?.property ?? "[]") as { name: string; value: unknown }[];
  const valueOf = (wanted: string) => values.find(({ name }) => name === wanted)?.value;
  return [told.mediaAIPath, valueOf("similarity"), valueOf("smoothness")];
};

test("the window of effects and props shows what the scene's camera wears; each has its own values", () => {
  const cameraEffect = { effect_id: COLOR_KEY_FILTER, icon_name: "抠色" };
  const set = (param_id: string, value: number) =>
    ask(IpcChannel.EVENT_UPDATE_CAMERA_EFFECT, { cameraEffect, param: { param_id }, value });
  openIn(effectMaterial);
  const scene = streamSdk.addSceneByName("有特效");
  add(SourceType.CAMERA, "摄像头");
  ask(IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL, { mediaAIPath: "/props/cat" });
  set("similarity", 30);
  set("smoothness", 40);
  expect(wornInWindow()).toEqual(["/props/cat", 30, 40]);
  streamSdk.addSceneByName("没有摄像头");
  expect(wornInWindow()).toEqual(["", undefined, undefined]);
  add(SourceType.CAMERA, "另一台");
  set("smoothness", 70);
  expect(wornInWindow()).toEqual(["", 30, 70]); // a new one begins with what the host has set last
  streamSdk.setCurrentScene(scene);
  set("similarity", 31);
  expect(wornInWindow()).toEqual(["/props/cat", 31, 40]);
});

test("a double click in the window of new elements adds one", () => {
  streamSdk.addSceneByName("两下");
  const choice = { event: WindowEvent.EVENT_CREATE_SOURCE_BY_TYPE, sourceType: SourceType.CAMERA };
  for (let click = 0; click < 2; click++) ask(IpcChannel.EVENT_CREATE_SOURCE_ACTION, choice);
  expect(streamSdk.getSourcesByType(SourceType.CAMERA)).toHaveLength(1);
});

test("every window hears what its contract says that it shows", () => {
  const files = import.meta.glob<Record<string, unknown>>("/src/windows/*.ts", { eager: true });
  const showing = Object.values(files)
    .flatMap((file) => Object.values(file) as Partial<WindowContract>[])
    .flatMap(({ type, shows }) => (type && shows ? [type] : []));
  const [, asked] = fakeShell.posted.find(([name]) => name === IpcChannel.SEND_TO_WINDOW_BY_TYPE)!;
  expect((asked as { targetTypes: string[] }).targetTypes.toSorted()).toEqual(showing.toSorted());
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
  vi.advanceTimersByTime(5000);
  expect(heard()).toEqual([]);
});

test("a slide show is hidden as long as it has no pictures, and none come back as copies", async () => {
  fakeShell.answer(IpcChannel.EVENT_SLIDER_IMAGE_COPY, () => ["/copy.png"]);
  const slides = add(SourceType.SLIDERSHOW, "幻灯片", { files: [{ value: "/a.png" }] });
  slides.getSize = () => ({ width: 720, height: 1280 });
  const show = (files: string[]) => {
    const newSetting = JSON.stringify({ files: files.map((value) => ({ value })) });
    ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: slides.id, newSetting });
    return slides.visible;
  };
  expect([show([]), show(["/a.png"]), show(["/b.png"])]).toEqual([false, true, true]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(settingsOf(slides)).toMatchObject({ files: [{ value: "/copy.png" }] });
  tempFileStore.set(StoreKey.LOCAL_COPY_FILES, { "/copy.png": "/b.png", "/b.png": "/copy.png" });
  show(["/c.png", "/b.png"]); // the copied one may be on the air
  expect(settingsOf(slides)).toMatchObject({
    files: [{ value: "/c.png" }, { value: "/copy.png" }],
  });
  expect(show([])).toBe(false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(settingsOf(slides)).toMatchObject({ files: [] });
});

test("a reset face gets the service's looks", () => {
  const camera = add(SourceType.CAMERA, "摄像头");
  localStore.set(StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING, {
    meiyanShape: { thinFace: 0.3 },
    meitiShape: { waist: 0.2 },
  });
  const filter = camera.filters.find(({ type }) => type === BEAUTY_FILTER);
  ask(IpcChannel.EVENT_FILTER_ACTION, {
    sourceId: camera.id,
    filter: { name: filter?.name, setting: { resetPyxoBeautyCount: 1 } },
    action: FilterListAction.UPDATE,
    needCallback: true,
  });
  vi.advanceTimersByTime(1000);
  const newSetting = filter?.GetSettings() ?? "";
  expect(JSON.parse(newSetting)).toMatchObject({ thinFace: 0.3 });
  expect(newSetting).not.toContain("waist");
  expect(heard()).toMatchObject([{ payload: { filterId: filter?.id, newSetting } }]);
});

test("goods are shown without beauty, and the host's looks come back", () => {
  const camera = add(SourceType.CAMERA, "摄像头");
  const beauty = camera.filterOf(BEAUTY_FILTER);
  beauty?.change({ isOpenSkinBeauty: true, lutFactor: 0.4 });
  const lookWith = (wish: boolean) => {
    ask(IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT, wish);
    const looks = ["isOpenSkinBeauty", "lutFactor"] as const;
    return looks.map((name) => beauty?.getPropertyAndSettingValueByName(name));
  };
  expect([lookWith(true), lookWith(true), lookWith(false)]).toEqual([
    [false, 0],
    [false, 0],
    [true, 0.4],
  ]);
  expect(heard().map(({ payload }) => payload)).toEqual([
    { success: true, enabled: true },
    { enabled: true },
    { success: true, enabled: false },
  ]);
});

test("where skin can be told from goods, the host keeps his beauty and they their colours", () => {
  localStore.set(StoreKey.BEAUTY_CONFIG, { isEnableSkinBlurAlpha: true });
  const beauty = add(SourceType.CAMERA, "摄像头").filterOf(BEAUTY_FILTER);
  beauty?.change({ isOpenSkinBeauty: true, uniAlphaType: 0, blurAlphaType: 2 });
  const lookWith = (wish: boolean) => {
    ask(IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT, wish);
    const looks = ["isOpenSkinBeauty", "uniAlphaType", "blurAlphaType"] as const;
    return looks.map((name) => beauty?.getPropertyAndSettingValueByName(name));
  };
  expect([lookWith(true), lookWith(false)]).toEqual([
    [true, 1, 1],
    [true, 0, 2],
  ]);
  localStore.delete(StoreKey.BEAUTY_CONFIG);
});

test("a sound effect that was paused goes on, another one takes its place", () => {
  const play = (url: string) => {
    ask(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY, { item: { url, index: 1 } });
    return streamSdk.getSourceById(audioSourceStore.audioMaterialPlayerSourceId ?? "");
  };
  const first = play("/clap.mp3");
  main.report({ sources: { [first?.uuid ?? ""]: { media: MediaPlayState.PAUSED } } });
  expect(play("/clap.mp3")).toBe(first);
  expect(play("/drum.mp3")).not.toBe(first);
  expect(streamSdk.getSourcesByType(SourceType.MEDIA)).toHaveLength(1);
});

test("a sound effect goes along into the copy of a scene, and is gone there once it has been heard", async () => {
  const scene = streamSdk.addSceneByName("有音效")!;
  ask(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY, { item: { url: "/clap.mp3", index: 1 } });
  const copy = streamSdk.copyScene(scene, audioSourceStore)!;
  expect(copy.sources.map(({ id }) => id)).toEqual([audioSourceStore.audioMaterialPlayerSourceId]);
  main.tell({
    type: NativeCallbackType.INPUT_MEDIA,
    owner: copy.sources[0]!.uuid,
    info: { method: MediaStateEvent.MediaEnd },
  });
  await Promise.resolve();
  expect([scene, copy].map(({ sources }) => sources.length)).toEqual([0, 0]);
});

test("in director mode viewers hear music and effects at once, and their end too", () => {
  streamSdk.setProgramMode(true);
  const heardByViewers = () => {
    const names = streamSdk
      .getOutputScene()
      .getSourceList()
      .map(({ source }) => source.Name());
    const sounds = [BACKGROUND_MUSIC_SOURCE_NAME, AMBIENT_SOUND_SOURCE_NAME];
    return sounds.map((sound) => names.filter((name) => name.includes(sound)).length);
  };
  ask(IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY, { item: { url: "/1.mp3" } });
  for (const url of ["/clap.mp3", "/drum.mp3"])
    ask(IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY, { item: { url, index: 1 } });
  expect(heardByViewers()).toEqual([1, 1]);
  ask(IpcChannel.EVENT_AUDIO_PLAYER_DELETE, {});
  expect(heardByViewers()).toEqual([0, 1]);
  ask(IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY, { item: { url: "/1.mp3" } });
  // among the host's other elements
  tryRemoveSource(streamSdk.getSourceById(audioSourceStore.audioPlayerSourceId ?? "")!);
  expect(heardByViewers()).toEqual([0, 1]);
  streamSdk.setProgramMode(false);
});

test("music goes on and a painted countdown goes while the host arranges another scene", async () => {
  const scene = streamSdk.getCurrentScene()!;
  const list = ["/1.mp3", "/2.mp3"].map((url) => ({ url, name: url, length: 9 }));
  localStore.set(StoreKey.AUDIO_PLAYER_LIST, list);
  ask(IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY, { item: list[0] });
  const music = streamSdk.getSourceById(audioSourceStore.audioPlayerSourceId ?? "")!;
  ask(IpcChannel.EVENT_TIMER_SOURCE, { config: { ticking: true, showGMTTime: true } });
  streamSdk.addSceneByName("准备中");

  const heardAfter = async (method: MediaStateEvent) => {
    main.tell({ type: NativeCallbackType.INPUT_MEDIA, owner: music.uuid, info: { method } });
    await Promise.resolve();
    return settingsOf(music);
  };
  expect(await heardAfter(MediaStateEvent.MediaNext)).toMatchObject({ input: "/2.mp3" });
  // one that cannot be played is left out; with none that can, there is an end
  expect(await heardAfter(MediaStateEvent.MediaError)).toMatchObject({ input: "/1.mp3" });
  expect(await heardAfter(MediaStateEvent.MediaError)).toMatchObject({ input: "/1.mp3" });
  expect(scene.findSourceByName("倒计时图片")).toBeDefined();
  ask(IpcChannel.EVENT_TIMER_SOURCE, { config: { ticking: false } });
  expect(scene.findSourceByName("倒计时图片")).toBeUndefined();
  scene.removeSource(music);
  streamSdk.setCurrentScene(scene);
});

const cards = () =>
  streamSdk.getCurrentScene()?.sources.filter(({ name }) => name === "信息卡图片");

test("a product's card is shown once for each time that the product is told of", () => {
  const info = {
    liveId: "1",
    itemId: "2",
    effectiveTime: 3,
    infoCards: [{ picUrl: "https://a/b" }],
  };
  ask(IpcChannel.EVENT_INFOCARD_DATA, { info });
  expect(cards()?.map((card) => settingsOf(card))).toMatchObject([{ file: "https://a/b" }]);
  ask(IpcChannel.EVENT_INFOCARD_DATA, { info: { ...info, effectiveTime: 4, infoCards: [] } });
  ask(IpcChannel.EVENT_INFOCARD_DATA, { info });
  expect(cards()).toEqual([]);
});

test("a card that has gone is seen by no viewer of director mode either", () => {
  const info = {
    liveId: "1",
    itemId: "3",
    effectiveTime: 5,
    infoCards: [{ picUrl: "https://a/c" }],
  };
  const isSeen = () => streamSdk.isOnAir((name) => name === "信息卡图片");
  streamSdk.setProgramMode(true);
  ask(IpcChannel.EVENT_INFOCARD_DATA, { info });
  streamSdk.executeDirectorTransition({ duration: 0 });
  expect(isSeen()).toBe(true);
  ask(IpcChannel.EVENT_INFOCARD_DATA, { info: { ...info, effectiveTime: 6, infoCards: [] } });
  expect(isSeen()).toBe(false);
  streamSdk.setProgramMode(false);
});

test("an editor still changes its source while the host looks at another scene", () => {
  const text = add(SourceType.TEXT, "文本");
  const scene = streamSdk.getCurrentScene();
  streamSdk.addSceneByName("另一个场景");
  const newSetting = JSON.stringify({ text: "八点开播" });
  ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId: text.id, newSetting });
  streamSdk.setCurrentScene(scene);
  expect(settingsOf(text)).toMatchObject({ text: "八点开播" });
});

test("a game that cannot start says why, and its way into the live stays out of the logs", () => {
  const info = vi.spyOn(rendererLogger, "info");
  const extra = { appName: "fish", token: "let me in", command: "--key let me in" };
  ask(IpcChannel.START_ISV, { source: "game", entityId: 5, extra });
  expect(heard()).toMatchObject([
    { event: IpcChannel.UPDATE_ISV_ENTITY_STATUS, payload: { entityId: 5, status: 2 } },
  ]);
  const logged = JSON.stringify(info.mock.calls);
  expect(logged).toContain("fish");
  expect(logged).not.toContain("let me in");
});

const opensIntroduction = (storageKey: string) => {
  fakeShell.posted.length = 0;
  const data = { storageKey, entryUrl: "https://a/b", width: 400, height: 300 };
  const channel = IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN;
  fakeShell.deliver(channel, { mountData: { data } });
  return fakeShell.posted.some(([name]) => name === IpcChannel.OPEN_WINDOW);
};

test("what goods without a picture are for is told once; the page's key is none of the program's", () => {
  expect([opensIntroduction("introduced"), opensIntroduction("introduced")]).toEqual([true, false]);
  opensIntroduction(StoreKey.IS_DIRECTOR_MODE);
  expect(localStore.has(StoreKey.IS_DIRECTOR_MODE)).toBe(false);
});

const answersTo = (functionName: string) => {
  fakeShell.posted.length = 0;
  const request = { functionName, params: [], requestId: "7" };
  fakeShell.deliver("CALL_NAPI_FUNCTION", [request], { webContentsId: EDITOR });
  return fakeShell.posted
    .filter(([channel]) => channel.endsWith("send-to"))
    .map(([, name]) => name);
};

test("the assistant's window has the engine do what it may, and nothing else", () => {
  const exit = vi.spyOn(streamSdk.bridge, "ExitServer");
  expect(answersTo("AiCopilotGetSettings")).toEqual(["GET_SETTINGS_RESULT"]);
  expect([answersTo("ExitServer"), answersTo("constructor")]).toEqual([[], []]);
  expect(exit).not.toHaveBeenCalled();
});

const repliesToSeven = () => fakeShell.posted.filter(([, request]) => request === "7");

test("while the picture comes back a host who changes it reads so, and a window that asks waits", async () => {
  const warn = vi.spyOn(toast, "warning");
  const { id: sourceId } = add(SourceType.TEXT, "文本", { text: "八点" });
  const write = (text: string) => {
    warn.mockClear();
    const newSetting = JSON.stringify({ text });
    ask(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, { sourceId, newSetting });
    return warn.mock.calls.map(([words]) => words);
  };
  const comesBack = ["画面正在恢复，请稍后再试"];
  streamSdk.destroy(); // its process was lost: the next one has what he changes now
  expect(write("九点")).toEqual([]);

  streaming.streamSdk = undefined; // the page was lost, too
  expect(write("十点")).toEqual(comesBack);
  fakeShell.deliver("GET_TEXT_SETTINGS", [{ sourceId }], { requestId: "7" });
  const next = startTestEngine();
  streaming.streamSdk = next;
  expect(write("十点")).toEqual(comesBack); // its scenes are still to come
  expect(repliesToSeven()).toEqual([]);
  await next.restoreSceneCacheOrAutoSource(audioSourceStore);
  await expect.poll(repliesToSeven).toHaveLength(1);
  expect(repliesToSeven()[0]?.[2]).toMatchObject({ settings: { text: "九点" } });
  expect(write("十一点")).toEqual([]);
  expect(settingsOf(next.getSourceById(sourceId, true)!)).toMatchObject({ text: "十一点" });
});

test("what a window asked of a picture that came too late is done no more", async () => {
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  const act = vi.fn();
  const record = behindDoor({ way: "name", event: "record", meanwhile: "kept", act });
  streaming.streamSdk = undefined;
  record.act("at first", { fromId: EDITOR });
  now.mockReturnValue(60_000);
  record.act("once more", { fromId: EDITOR });
  const next = startTestEngine();
  streaming.streamSdk = next;
  await next.restoreSceneCacheOrAutoSource(audioSourceStore);
  await expect.poll(() => act.mock.calls).toEqual([["once more", { fromId: EDITOR }]]);
  now.mockRestore();
});
