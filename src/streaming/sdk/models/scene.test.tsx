/*
 * Checks how a scene orders, groups, removes and copies its layers, against an engine started anew
 * for every test. A layout written as nested lists is built through the scene's own calls, one
 * operation is run, and the outcome is read back as the same kind of list. Two readings exist, one
 * from the scene's models and one from the engine's source list, so that a disagreement between
 * them shows up. The helpers work on the shared `scene` variable, so it must hold the intended
 * scene before they are called.
 */
import { beforeEach, expect, test } from "vitest";

import { OrderMove } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import type { SourceEntry } from "#platform/media/client/nativeScene.ts";
import { DragMoveResult, Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { noStore, startTestEngine } from "#streaming/sdk/testEngine.ts";

let streamSdk: StreamSdk;
let scene: Scene;

/** Layers from the top; a list of names is a group. */
type Layers = readonly (string | readonly string[])[];

function build(layers: Layers): void {
  // Bottom layer first, because a source added without an index lands on top of those already
  // there.
  for (const layer of layers.toReversed()) {
    if (typeof layer === "string") scene.addSource(new Source(streamSdk, SourceType.IMAGE, layer));
    else {
      // The lowest member founds the group, since a group is made around an existing source. The
      // others then go to its top one by one: for x, y, z the group starts with z, then takes y,
      // then x.
      const [first = "", ...others] = layer.toReversed();
      const member = new Source(streamSdk, SourceType.IMAGE, first);
      scene.addSource(member);
      const group = scene.addGroupSource(member);
      // `addGroupSource` gives its own name, while the cases look the group up as "G".
      group.setName("G");
      for (const name of others) {
        const source = new Source(streamSdk, SourceType.IMAGE, name);
        scene.addSource(source);
        scene.moveOrder({ activeSource: source, overSource: group, isTop: true });
      }
    }
  }
}

function inModel(): Layers {
  return scene.sources.map((source) =>
    source.type === SourceType.GROUP ? source.childSource.map(({ name }) => name) : source.name,
  );
}

const nameOf = ({ source }: SourceEntry) => source.Name();

function inEngine(): Layers {
  return scene
    .getSourceList()
    .map((entry) =>
      entry.source.InputType() === SourceType.GROUP
        ? entry.group_source_list.map(nameOf)
        : nameOf(entry),
    );
}

/**
 * Finds group members too. The cast hides a missing source from the compiler, so look up only
 * names that the layout contains.
 */
const find = (name: string) => scene.findSourceByName(name) as Source;

beforeEach(() => {
  streamSdk = startTestEngine();
  scene = new Scene(streamSdk, `scene ${Math.random()}`);
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => streamSdk.destroy();
});

// Dropping onto a group ignores `isTop`: "a" comes out first in G although the flag is false. Only
// a source dropped on itself gives NO_MOVE; one that already stands in the right place still
// counts as a normal move.
test.each<[string, Layers, string, string, boolean, DragMoveResult, Layers]>([
  ["below a lower one", ["a", "b", "c"], "a", "c", false, "A_NORMAL_O_NORMAL", ["b", "c", "a"]],
  ["above a lower one", ["a", "b", "c"], "a", "c", true, "A_NORMAL_O_NORMAL", ["b", "a", "c"]],
  ["below an upper one", ["a", "b", "c"], "c", "a", false, "A_NORMAL_O_NORMAL", ["a", "c", "b"]],
  ["where it is", ["a", "b"], "b", "a", false, "A_NORMAL_O_NORMAL", ["a", "b"]],
  ["onto itself", ["a", "b"], "a", "a", true, "NO_MOVE", ["a", "b"]],
  ["onto a group", ["a", ["x", "y"]], "a", "G", false, "A_NORMAL_O_GROUP", [["a", "x", "y"]]],
  ["beside a member", ["a", ["x", "y"]], "a", "x", false, "A_NORMAL_O_IN", [["x", "a", "y"]]],
  ["out of a group", ["a", ["x", "y"]], "x", "a", true, "A_IN_O_NORMAL", ["x", "a", ["y"]]],
  ["to the top of its group", [["x", "y"]], "y", "G", true, "A_IN_O_GROUP", [["y", "x"]]],
  ["within its group", [["x", "y", "z"]], "x", "z", false, "A_IN_O_IN", [["y", "z", "x"]]],
  ["a group above a source", ["a", ["x"]], "G", "a", true, "A_GROUP_O_NORMAL", [["x"], "a"]],
  ["a group into a group", [["x"], "a"], "G", "x", true, "A_GROUP_O_IN", [["x"], "a"]],
])("a source dropped %s", (_, before, active, over, isTop, result, after) => {
  build(before);
  const move = { activeSource: find(active), overSource: find(over), isTop };
  expect(scene.moveOrder(move)).toBe(result);
  expect(inModel()).toEqual(after);
  expect(inEngine()).toEqual(after);
});

test("a new source stands directly above the one whose place it is given", () => {
  build(["a", "b", ["x"], "d"]);
  // Index 2 is the group. The source goes above it, not into it, because `addSource` passes an
  // explicit order.
  scene.addSource(new Source(streamSdk, SourceType.IMAGE, "s"), 2);
  expect(inModel()).toEqual(["a", "b", "s", ["x"], "d"]);
  expect(inEngine()).toEqual(inModel());
});

test("a group that is disbanded or removed leaves nothing behind", () => {
  build(["x", ["y", "z"], "w"]);
  expect(scene.diabanSource(find("G"))).toBe(true);
  expect(inModel()).toEqual(["x", "y", "z", "w"]);
  expect(inEngine()).toEqual(inModel());

  // This wraps y in a new group, so removing that group takes y along and leaves x, z and w.
  const group = scene.addGroupSource(find("y"));
  scene.removeSource(group);
  expect(inModel()).toEqual(["x", "z", "w"]);
  expect(scene.findSourceByName("y")).toBeUndefined();
});

test("a member moved to the bottom leaves its group", () => {
  build([["x", "y"], "a"]);
  // The move names no other source, so x goes below "a", the lowest layer of the whole scene, not
  // just below y.
  scene.moveOrderToTopOrBottom({ activeSource: find("x"), orderP: OrderMove.ORDER_MOVE_BOTTOM });
  expect(inModel()).toEqual([["y"], "a", "x"]);
  expect(inEngine()).toEqual(inModel());
});

test("clearing a scene keeps the program's own sources where they can be found", () => {
  build(["a", "UNVISIBLE_SOURCE_NAMEtimepoint", ["x"]]);
  // Without a list it walks the top layers only; x goes because its group is taken out with its
  // members.
  scene.clearSources();
  expect(inModel()).toEqual(["UNVISIBLE_SOURCE_NAMEtimepoint"]);
  expect(inEngine()).toEqual(inModel());
  expect(scene.findSourceByName("x")).toBeUndefined();
});

test("a copied scene is named after the first and shows the same sources", () => {
  streamSdk.addSceneByName("A");
  // `build` fills whatever `scene` holds, so it is pointed at "A" first.
  scene = streamSdk.getCurrentScene() as Scene;
  build(["a", ["x", "y"]]);
  streamSdk.addSceneByName("A2");
  const copy = streamSdk.copyScene(scene, noStore);
  // "A2" is taken already, so the copy gets the next number.
  expect(copy?.name).toBe("A3");
  // Equal uuids show that sources are shared, not duplicated. The flat list leaves out groups, so
  // only a, x and y are compared.
  expect(copy?.getSourceListFlat().map(({ uuid }) => uuid)).toEqual(
    scene.getSourceListFlat().map(({ uuid }) => uuid),
  );
});
