/*
 * Checks when sources, groups and scenes may be removed, and which questions are asked first. The
 * tests share one store, one engine and one scene, which is emptied and put on the air before each
 * of them. Questions are answered through the dialog store: a removal is started, the open dialog
 * is read or closed, and only then is the outcome awaited.
 */
import { beforeEach, expect, test } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { SourceType } from "#common/sources.ts";
import { deleteGroupSource, tryRemoveSource } from "#streaming/direction/layers/removeSource.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import {
  addSceneWithAutoName,
  copyScene,
  removeScene,
} from "#streaming/direction/scenes/scenes.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming, dialog } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
/**
 * The only scene until the later tests add more. The rule that one element must stay holds on the
 * air for a single scene, so tests of that rule have to come before those.
 */
const scene = streamSdk.addSceneByName("场景")!;
const setOnAir = (isOn: boolean) =>
  main.report({ word: { number: 1, live: isOn ? "7" : undefined } }); // from the open room on
const add = (name: string) => addSource(streamSdk, SourceType.IMAGE, name, {});
const names = () => scene.sources.map(({ name }) => name);

beforeEach(() => {
  scene.clearSources();
  setOnAir(true);
});

test("on the air the last element stays, whatever is selected", () => {
  const sources = [add("一"), add("二")];
  // The first goes because the second is still there; the second then has no other beside it and
  // stays.
  sources.forEach(tryRemoveSource);
  expect(names()).toEqual(["二"]);
  expect(dialog.confirmData?.subContent).toBe("请至少保留一个元素");
  dialog.hideConfirm(DialogResult.confirm);
  setOnAir(false);
  sources.forEach(tryRemoveSource);
  expect(names()).toEqual([]);
});

// The helper closes two dialogs: first the question about the group, then the notice that one
// element must stay, if it came. Awaiting before the first answer would never end.
test("a group that is all there is stays on the air too", async () => {
  const group = scene.addGroupSource(add("一"));
  const remove = async () => {
    const removed = deleteGroupSource(group);
    dialog.hideConfirm(DialogResult.confirm);
    await removed;
    dialog.hideConfirm(DialogResult.confirm);
  };
  await remove();
  expect(names()).toEqual([group.name]);
  add("三");
  await remove();
  expect(names()).toEqual(["三"]);
});

test("what the host has locked stays, alone and in a group, until he unlocks it", async () => {
  const source = add("一");
  add("二");
  const group = scene.addGroupSource(source);
  source.setLocked(true);
  tryRemoveSource(source);
  // One locked member holds back the whole group, and the refusal comes before any dialog, so this
  // await needs no answer.
  await deleteGroupSource(group); // without a question
  expect(names()).toEqual(["二", group.name]);
  source.setLocked(false);
  tryRemoveSource(source);
  expect(group.childSource).toEqual([]);
});

test("the last picture of the host leaves the air only after a question", async () => {
  const [first, last] = ["摄像头", "摄像头"].map((name) =>
    addSource(streamSdk, SourceType.CAMERA, name, {}),
  ) as [Source, Source];
  add("一");
  // The other camera still shows the host, so this one goes at once.
  tryRemoveSource(first);
  expect(names()).toEqual(["一", "摄像头"]);
  tryRemoveSource(last);
  expect(dialog.confirmData?.title).toBe("删除“摄像头”");
  dialog.hideConfirm(DialogResult.cancel);
  await Promise.resolve();
  expect(names()).toEqual(["一", "摄像头"]);
  tryRemoveSource(last);
  dialog.hideConfirm(DialogResult.confirm);
  // tryRemoveSource returns nothing to await, and the removal follows only after the answer, hence
  // the polling.
  await expect.poll(names).toEqual(["一"]);
});

test("a scene on the air, or with something in it, goes after a question", async () => {
  const other = streamSdk.addSceneByName("第二场景")!;
  // Starts the removal without awaiting it, so that the title can be read while the question is
  // open. An undefined title means that nothing was asked.
  const remove = async (target: typeof other, answer?: DialogResult) => {
    const removed = removeScene(target);
    const title = dialog.confirmData?.title;
    if (answer) dialog.hideConfirm(answer);
    await removed;
    return [title, streamSdk.scenes.includes(target)];
  };
  expect(await remove(other, DialogResult.cancel)).toEqual(["删除场景“第二场景”", true]);
  setOnAir(false);
  expect(await remove(other)).toEqual([undefined, false]);
  // The element goes into the new scene, then the first one becomes current again. So the question
  // comes off the air and for a scene that is not current, because of its content alone.
  const full = streamSdk.addSceneByName("第三场景")!;
  add("一");
  streamSdk.setCurrentScene(scene);
  expect(await remove(full, DialogResult.confirm)).toEqual(["删除场景“第三场景”", false]);
});

test("what is selected stays behind with its scene", async () => {
  setOnAir(false);
  // Removing comes last, since each round begins by making this very scene current.
  const changes: (() => unknown)[] = [
    addSceneWithAutoName,
    () => copyScene(scene),
    async () => {
      // The scene holds an element, so a question is open and must be answered before the await.
      const removed = removeScene(scene);
      dialog.hideConfirm(DialogResult.confirm);
      await removed;
    },
  ];
  for (const change of changes) {
    streamSdk.setCurrentScene(scene);
    add("一").setSelected(true);
    await change();
    expect(streaming.selectedSource).toBeUndefined();
  }
});
