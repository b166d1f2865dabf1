import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { outputScene } from "#platform/media/programme/programme.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { leaveDirectorMode } from "#streaming/direction/scenes/directorMode.ts";
import { programme } from "#streaming/sdk/programme.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const seen = () =>
  outputScene(programme())?.items.map(({ source }) => programme().sources[source]?.name);

test("whoever leaves director mode for a call leaves viewers their picture, and himself what he prepared", () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  const add = (name: string) => addSource(streamSdk, SourceType.IMAGE, name, {});
  const inScenes = () =>
    streamSdk.scenes.map(({ name, sources }) => [name, ...sources.map((source) => source.name)]);

  const onAir = streamSdk.addSceneByName("讲解")!;
  add("一");
  streaming.toggleDirectorMode();
  streamSdk.addSceneByName("准备");
  add("二");
  leaveDirectorMode();
  expect(seen()).toEqual(["一"]);
  expect(streamSdk.currentScene).toBe(onAir);

  // he prepares the next picture in the very scene that viewers have
  streaming.toggleDirectorMode();
  add("三");
  leaveDirectorMode();
  expect(seen()).toEqual(["一"]);
  expect(inScenes()).toEqual([
    ["讲解", "三", "一"],
    ["准备", "二"],
    ["讲解2", "一"],
  ]);
  expect(streamSdk.currentScene?.name).toBe("讲解2");
});
