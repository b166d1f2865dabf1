/*
 * Runs a client against TestMain, which stands in for the main process and lets a test report
 * sizes, change the programme or replace the engine. Most tests begin with previewed, act through
 * scene, source and display handles, then compare what the handles read with what main holds. A
 * page's own changes can be read at once, while deliveries to callbacks and answers to reports are
 * awaited with a resolved promise first. Main, client and the deliveries heard are shared
 * variables, made anew before each test.
 */
import { beforeEach, expect, test } from "vitest";

import {
  NudgeDirection,
  RightPressTarget,
  SceneOrderMove,
  SourceMenuAction,
  TransformAction,
} from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { RenderMode } from "#common/stream.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import { type Client, openClient } from "#platform/media/client/openClient.ts";
import { TestMain } from "#platform/media/client/testLine.ts";
import { Bounds } from "#platform/media/programme/programme.ts";

let main: TestMain;
let client: Client;
/**
 * Deliveries of every client started in the test, in order of arrival.
 */
let heard: { callbackType: string; uuid: string; callbackInfo: unknown }[];

/**
 * Opens a client on whatever main holds now. A second call plays a page that is loaded again, so a
 * test that replaces main must do that first.
 */
function start(): Client {
  const opened = openClient(main.line);
  // One text carries a JSON list of deliveries, hence the spread.
  opened.RegisterGlobalCallback((text) => heard.push(...JSON.parse(text)));
  opened.InitOvliveSdk(false);
  return opened;
}

/** A scene with a picture of 100 by 50 in it, shown in a preview half as large as the stream. */
function previewed() {
  const scene = client.newScene("A", true);
  const source = client.newSource(SourceType.IMAGE, "picture", '{"file":"a.png"}');
  scene.AddSource(source);
  client.SetCurrentScene(scene);
  // Until a size is reported the picture has none, and transforms would wait for it.
  main.report({ sources: { [source.GetUUID()]: { width: 100, height: 50 } } });
  // In window 7, with 1.5 device pixels to a page pixel. The preview of 360 by 640 page pixels
  // shows a stream of 720 by 1280, so a device pixel of the mouse is 4/3 of a stream pixel.
  const display = client.newDisplay(7, RenderMode.PREVIEW_RENDERING, 1.5, "", 360, 640);
  return { scene, source, display };
}

beforeEach(() => {
  main = new TestMain();
  heard = [];
  client = start();
});

test("what a page changes holds at once, and main has the same", () => {
  const { scene, source } = previewed();
  source.SetSettings('{"text":"x","file":"b.png"}');
  // Unreadable text must leave the settings alone, not empty them.
  source.SetSettings("no JSON");
  expect(JSON.parse(source.GetSettings())).toEqual({ file: "b.png", text: "x" });
  expect(scene.GetSourceList().map((entry) => entry.source.GetUUID())).toEqual([source.GetUUID()]);
  expect(main.state.programme.scenes).toMatchObject([{ name: "A", items: [{}] }]);
});

test("a page that comes back finds scenes, sources and surfaces under their uuids", () => {
  const { scene, source, display } = previewed();
  // Same main, new client: whatever is found from here on comes from main and not from the old
  // handles.
  client = start();
  const { sceneCache, sourceCache } = client.RestoreCacheFile();
  expect(sceneCache.map((entry) => entry.scene.GetUUID())).toEqual([scene.GetUUID()]);
  expect(sceneCache[0]?.scene_source_list[0]?.source.GetUUID()).toBe(source.GetUUID());
  // The picture is missing from this list because it is found through its scene. The two sound
  // sources were not made by this test.
  expect(sourceCache.map((entry) => entry.source.InputType())).toEqual([
    SourceType.AUDIO_INPUT,
    SourceType.AUDIO_OUTPUT,
  ]);
  const [left] = client.RestoreDisplay();
  const newWindow = 8; // signing out closes the old one
  const guests = client.newScene("guests", false); // made anew by each page
  // Taking over keeps the surface's uuid and gives it another window and scene.
  expect(left?.takeOver(newWindow, guests).GetUUID()).toBe(display.GetUUID());
  expect(main.state.programme.displays[display.GetUUID()]).toMatchObject({
    window: newWindow,
    scene: guests.GetUUID(),
  });
  // A surface that has been taken over is not offered a second time.
  expect(client.RestoreDisplay()).toEqual([]);
});

test("a page that has missed a change has it with the next one, and keeps its own", async () => {
  const { scene, source } = previewed();
  // Lets the changes made so far go through before main falls silent.
  await Promise.resolve();
  main.isMute = true;
  main.change([{ do: "setSource", source: source.GetUUID(), change: { name: "missed" } }]);
  main.isMute = false;
  // The page's own change is what brings the missed one along; neither may overwrite the other.
  scene.SetName("mine");
  await Promise.resolve();
  expect([scene.Name(), source.Name()]).toEqual(["mine", "missed"]);
});

test("the mouse selects and moves in the picture's own pixels, and callers hear of it", async () => {
  const { scene, source, display } = previewed();
  source.SetSelectCallBack(undefined, "selected");
  display.SetSourceTransformCallback(undefined, "moved");
  // page pixel 20 is pixel 40 of the stream, and device pixel 30
  display.MouseLeftPress(30, 30);
  // 75 device pixels are 50 of the page and 100 of the stream, so the picture goes from 0, 0 to
  // 100, 100. The nudge by 1 to the left then makes it 99, 100.
  display.MouseMove(105, 105);
  display.MouseRelease(105, 105);
  display.NudgeSelectSource(1, NudgeDirection.MOVE_LEFT);
  const { 位置: place } = JSON.parse(display.GetTransformInfo(source).info);
  expect([place.x.value, place.y.value]).toEqual([99, 100]);
  await Promise.resolve();
  // The press gives one selection; the drag and the nudge together give two moves.
  expect(heard.map((delivery) => [delivery.callbackType, delivery.callbackInfo])).toEqual([
    ["selected", `{"select":true,"scene":"${scene.GetUUID()}"}`],
    ["moved", "{}"],
    ["moved", "{}"],
  ]);
});

test("the context menu is that of what lies under the pointer, or of the source that a list names", () => {
  const { source, display } = previewed();
  // The named source is passed each time, so the cases differ just in where the pointer is.
  const typesAt = (x: number, y: number) =>
    JSON.parse(
      display.MouseRightPress(x, y, RightPressTarget.SOURCE_RIGHT_PRESS, source.GetUUID()).menuInfo,
    ).map((entry: { type: number }) => entry.type);
  // Device pixel 30 is 40 in the stream, inside the picture of 100 by 50.
  expect(typesAt(30, 30)).toContain(SourceMenuAction.SETTINGS);
  // 300 is 400 in the stream: within the preview but beside the picture, so the named source does
  // not count.
  expect(typesAt(300, 300)).toHaveLength(5);
  // A pointer outside the preview, as from a list, makes the named source count.
  expect(typesAt(-500, 30)).toContain(SourceMenuAction.SETTINGS);
  source.SetUneditable(true);
  expect(typesAt(-500, 30)).toEqual([]);
});

test("typed sizes wait for the first picture, and hold in the layer's own scene", async () => {
  const { scene, display } = previewed();
  const late = client.newSource(SourceType.IMAGE, "late", "");
  scene.AddSource(late);
  display.SetTransformInfo(late, '{"大小":{"width":400,"height":200}}');
  // Scene A is no longer current when the size arrives, so the typed size has to find its layer
  // there.
  client.SetCurrentScene(client.newScene("B", true));
  main.report({ sources: { [late.GetUUID()]: { width: 200, height: 100 } } });
  await Promise.resolve();
  expect(JSON.parse(display.GetTransformInfo(late).info).大小.width.value).toBe(400);
});

test("what is fitted to the screen before its first picture gets a frame as large as that, unless it was moved", async () => {
  const { scene, display } = previewed();
  const [screen, moved] = ["screen", "moved"].map((name) => {
    const source = client.newSource(SourceType.DESKTOP_CAPTURE, name, "");
    scene.AddSource(source);
    // Asked for while the size is still unknown, so the fit cannot be worked out yet.
    display.SetTransformType(source, TransformAction.FIT_SCREEN);
    return source;
  }) as [NativeSource, NativeSource];
  display.SetTransformInfo(moved, '{"位置":{"x":100,"y":100}}');
  client.SetCurrentScene(client.newScene("B", true));
  const size = { width: 1440, height: 720 };
  main.report({ sources: { [screen.GetUUID()]: size, [moved.GetUUID()]: size } });
  await Promise.resolve();
  const frame = (source: NativeSource) => {
    const { 位置: place, 边框类型: bounds } = JSON.parse(display.GetTransformInfo(source).info);
    return [place.x.value, place.y.value, bounds.value];
  };
  // 1440 by 720 is halved to fit the width of 720, giving a height of 360 and a top edge at (1280
  // - 360) / 2 = 460. The moved one keeps its typed place and its bounds.
  expect([frame(screen), frame(moved)]).toEqual([
    [0, 460, Bounds.NONE],
    [100, 100, Bounds.INSIDE],
  ]);
});

test("another picture fills the old one's place, or the screen if that one did", async () => {
  const { source, display } = previewed();
  const comesAs = async (width: number, height: number) => {
    // A size of 0 by 0 first, as when the old picture goes before the next one comes.
    main.report({ sources: { [source.GetUUID()]: { width: 0, height: 0 } } });
    main.report({ sources: { [source.GetUUID()]: { width, height } } });
    await Promise.resolve();
    const { 位置: place, 大小: size } = JSON.parse(display.GetTransformInfo(source).info);
    return [place.x, place.y, size.width, size.height].map(({ value }) => Math.round(value));
  };
  source.KeepPlace();
  display.SetTransformInfo(source, '{"位置":{"x":100,"y":100},"大小":{"width":400,"height":200}}');
  expect(await comesAs(200, 100)).toEqual([100, 100, 400, 200]);
  display.SetTransformInfo(source, '{"大小":{"height":300}}');
  // The height typed before has stretched the place to 400 by 300; a picture of the same shape as
  // the last takes on that stretch.
  expect(await comesAs(100, 50)).toEqual([100, 100, 400, 300]);
  display.SetTransformInfo(source, '{"大小":{"height":200}}');
  // 90 by 180 fits 400 by 200 by its height, so it becomes 100 by 200, centred at 100 + (400 -
  // 100) / 2 = 250.
  expect(await comesAs(90, 180)).toEqual([250, 100, 100, 200]);
  display.SetTransformType(source, TransformAction.FIT_SCREEN);
  // The last picture was fitted to the screen, so this one is too: 720 by 360, at 460 from the
  // top.
  expect(await comesAs(160, 80)).toEqual([0, 460, 720, 360]);
});

test("at the next start a screen of another size fills the place of the last one", async () => {
  const { source, display } = previewed();
  source.KeepPlace();
  display.SetTransformInfo(source, '{"大小":{"width":400,"height":200}}');
  await Promise.resolve();
  const { programme } = main.state;
  main = new TestMain();
  // The new main takes over the programme but not the sizes that were reported to the old one.
  main.state = { ...main.state, programme };
  main.report({ sources: { [source.GetUUID()]: { width: 200, height: 100 } } }); // before any page
  client = start();
  const [scene] = client.RestoreCacheFile().sceneCache;
  scene?.scene_source_list[0]?.source.KeepPlace();
  await Promise.resolve();
  // The place was 400 by 200, which the first picture of 100 by 50 filled at scale 4. The new one
  // of 200 by 100 needs 2.
  expect(main.state.programme.scenes[0]?.items[0]?.transform).toMatchObject({
    scaleX: 2,
    scaleY: 2,
  });
});

test("a sound's control ends with its source, and is heard of with its scene", async () => {
  const { scene, source } = previewed();
  client.RegisterListenActiveVolControl(undefined, "active");
  const control = client.newVolControl(source.GetUUID());
  control.SetInvaluedInvokeCallback(undefined, "gone");
  main.report({ sources: { [source.GetUUID()]: { hasSound: true } } });
  client.SetCurrentScene(scene);
  await Promise.resolve();
  expect(heard.map((delivery) => delivery.callbackType)).toEqual(["active", "active"]);
  scene.RemoveSource(source);
  source.Release();
  // The source is gone by now; a late change through its old handle must do nothing and not fail.
  source.SetVisible(true);
  await Promise.resolve();
  expect(heard.at(-1)).toMatchObject({ callbackType: "gone", uuid: source.GetUUID() });
  expect(control.GetVolName()).toBe("");
});

test("a video that is made for its picture alone is silent and has no place in the mixer", () => {
  const { scene } = previewed();
  const settings = JSON.stringify({ muted: true, disable_volcontrol: true });
  const film = client.newSource(SourceType.MEDIA, "background", settings);
  scene.AddSource(film);
  // Main reports a sound, so it is the settings that keep the film out of the mixer, not silence.
  main.report({ sources: { [film.GetUUID()]: { hasSound: true } } });
  expect(client.newVolControl(film.GetUUID()).GetMuted()).toBe(true);
  expect(client.RestoreVolControl()).toBe("[]");
});

test("two keys for one event get one delivery", async () => {
  client.SetStreamStateCallback(undefined, "a");
  client.SetStreamStateCallback(undefined, "b");
  main.tell({ type: 0, owner: "", info: { state: 1 } });
  await Promise.resolve();
  // The key registered first gets it; "b" is heard nowhere.
  expect(heard).toEqual([{ callbackType: "a", uuid: "", callbackInfo: '{"state":1}' }]);
});

test("hiding a shared source in one scene leaves it in the other; a refused move says so", () => {
  const { scene, source } = previewed();
  const copy = scene.Duplicate(0, "A2");
  // Same uuid as source, but this handle carries the copy's scene, so its flags are those of
  // another layer.
  const shared = copy?.GetSourceList()[0]?.source;
  shared?.SetVisible(false);
  expect([source.Visible(), shared?.Visible()]).toEqual([true, false]);
  const { ORDER_MOVE_UP } = SceneOrderMove;
  // A neighbour that the scene does not hold makes the mirror refuse the move.
  expect(scene.MoveOrder(source.GetUUID(), "nobody", ORDER_MOVE_UP)).toEqual({ ret: false });
});

test("the engine ended on purpose is told as a lost server", () => {
  const { scene } = previewed();
  const records: string[] = [];
  client.SetServerDisconnectCallback((record) => records.push(record));
  // Reported before the engine is replaced, so that it ends in the middle of a stream.
  main.report({ isPushing: true });
  main.replaceEngine();
  expect(records.map((record) => JSON.parse(record))).toEqual([
    { scene_uuid: scene.GetUUID(), status: 1 },
  ]);
});

test("a picture that is dragged while the stream changes its shape goes on from its new place", async () => {
  const { source, display } = previewed();
  const place = () => {
    const { 位置: at, 大小: size } = JSON.parse(display.GetTransformInfo(source).info);
    return [at.x, at.y, size.width].map(({ value }) => Math.round(value));
  };
  display.MouseLeftPress(30, 30);
  display.MouseMove(60, 30); // 20 pixels of the page, 40 of the stream
  expect(place()).toEqual([40, 0, 100]);
  client.SetStreamSettings('{"IsLandscape":true}');
  display.MouseMove(90, 30);
  expect(place()).toEqual([40, 0, 100]); // the engine has not placed it yet
  main.change([{ do: "placeTurned", sizes: { [source.GetUUID()]: { width: 100, height: 50 } } }]);
  await Promise.resolve();
  const placed = place();
  // The pointer has not moved since the last call, so the picture must not jump: the drag counts
  // from here again.
  display.MouseMove(90, 30);
  expect(place()).toEqual(placed);
  // 3 device pixels are 2 of the page. With 1280 stream pixels across 360 of the page that is 2 *
  // 1280 / 360, about 7.1.
  display.MouseMove(93, 30);
  const [x = 0, ...rest] = placed;
  expect(place()).toEqual([x + 7, ...rest]); // the wide stream is shown smaller
});
