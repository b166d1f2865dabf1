/*
 * Runs a test engine with one scene and checks two things about the models: what makes an observer
 * of the current scene run again, and which filters a source has in two scenes that show it.
 * Engine and scene are made anew before each test and kept in module variables, which the helper
 * that adds image sources reads too. The second test puts another engine in the variable, so the
 * cleanup ends the one that is there last.
 */
import { autorun } from "mobx";
import { beforeEach, expect, test } from "vitest";

import { LUT_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { noStore, startTestEngine } from "#streaming/sdk/testEngine.ts";

let streamSdk: StreamSdk;
let scene: Scene;
beforeEach(() => {
  streamSdk = startTestEngine();
  scene = streamSdk.addSceneByName(`scene ${Math.random()}`) as Scene;
  // Vitest calls a function returned from beforeEach once the test is over.
  return () => streamSdk.destroy();
});

function add(name: string): Source {
  const source = new Source(streamSdk, SourceType.IMAGE, name);
  scene.addSource(source);
  return source;
}

test("who draws the layers draws them again when one changes, not while it is dragged", () => {
  const [a, b] = [add("a"), add("b")];
  const drawn: string[] = [];
  const end = autorun(() => {
    const rows = streamSdk.currentScene?.sources.map(({ name, visible }) => (visible ? name : "-"));
    drawn.push(rows?.join(" ") ?? "");
  });
  a.setVisible(false);
  b.setName("c");
  scene.moveSourceDown(b);
  // Sixty copied transforms add nothing to drawn: the observer reads names and visibility, no
  // positions.
  for (let step = 0; step < 60; step++) streamSdk.copyTransform(scene, scene, b);
  scene.removeSource(a);
  end();
  // The newest source comes first, "b a". Hiding a gives "b -", renaming b gives "c -", moving it
  // down gives "- c", and removing a leaves "c".
  expect(drawn).toEqual(["b a", "b -", "c -", "- c", "c"]);
});

test("a camera that two scenes show has the same filters in both, and after a restart", async () => {
  const picture = add("picture");
  const copy = streamSdk.copyScene(scene, noStore) as Scene;
  picture.createFilter(LUT_FILTER, "LUT").SetVisible(false);
  const looks = (engineNow: StreamSdk) =>
    [scene.name, copy.name].map((name) =>
      engineNow
        .findSceneByName(name)
        ?.findSourceByName("picture")
        ?.filters.map((filter) => [filter.name, filter.visible]),
    );
  expect(looks(streamSdk)).toEqual([[["LUT", false]], [["LUT", false]]]);

  streamSdk.destroy();
  streamSdk = startTestEngine();
  await streamSdk.restoreSceneCacheOrAutoSource(noStore);
  expect(looks(streamSdk)).toEqual([[["LUT", false]], [["LUT", false]]]);
});
