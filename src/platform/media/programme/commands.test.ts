/*
 * Runs short lists of commands on small scenes and compares the layers, written as text from the
 * top. The scenes are themselves built with commands, so a fault in creating or adding shows up in
 * nearly every case here. Several cases begin with the same programme, such as `grouped` or
 * `directed`, which relies on commands giving back a new programme and leaving the old one as it
 * was.
 */
import { describe, expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { Resolution } from "#common/streamSettings.ts";
import { applyCommand, applyCommands, type Command } from "#platform/media/programme/commands.ts";
import {
  emptyProgramme,
  type Item,
  itemOf,
  outputScene,
  type Programme,
  sceneOf,
} from "#platform/media/programme/programme.ts";

/**
 * The values that a moveItem takes as its `order`. UP and DOWN put a layer beside the one named in
 * `over`, TOP and BOTTOM need none, and GROUP_TOP makes it the first member of the group.
 */
const UP = 0;
const DOWN = 1;
const TOP = 2;
const BOTTOM = 3;
const GROUP_TOP = 4;

/** "a G(b c) d": the scene's layers from the top. */
const layers = (programme: Programme | undefined, scene = "S") =>
  sceneOf(programme ?? emptyProgramme, scene)
    ?.items.map(text)
    .join(" ");
/**
 * A list of members marks a group even when it is empty, so an empty one reads `H()`.
 */
const text = (item: Item): string =>
  item.members ? `${item.source}(${item.members.map(text).join(" ")})` : item.source;

const onAir = (programme: Programme) => outputScene(programme)?.items.map(text).join(" ");

/**
 * Each addItem puts its layer on top, so the sources are added from the last to the first and the
 * scene then reads like the arguments. A name with a capital letter becomes a group.
 */
function sceneWith(...sources: string[]): Programme {
  return applyCommands(emptyProgramme, [
    { do: "createScene", uuid: "S", name: "one" },
    { do: "setCurrentScene", scene: "S" },
    ...sources.toReversed().flatMap((uuid): Command[] => [
      {
        do: "createSource",
        uuid,
        type: /[A-Z]/.test(uuid) ? SourceType.GROUP : SourceType.IMAGE,
        name: uuid,
      },
      { do: "addItem", scene: "S", source: uuid },
    ]),
  ]);
}

/** a, the group G with b and c, the empty group H, d. */
const grouped = applyCommands(sceneWith("a", "G", "b", "c", "H", "d"), [
  { do: "moveItem", scene: "S", source: "c", over: "G", order: GROUP_TOP },
  { do: "moveItem", scene: "S", source: "b", over: "G", order: GROUP_TOP },
]);

// Each row begins with `a G(b c) H() d`, and `undefined` stands for a move that is refused. The
// last four rows are such: groups do not nest, and a layer needs another one that is there to be
// put beside.
test.each([
  ["above a layer", "d", "a", UP, "d a G(b c) H()"],
  ["below a layer", "a", "d", DOWN, "G(b c) H() d a"],
  ["to the top", "b", "", TOP, "b a G(c) H() d"],
  ["to the bottom out of a group", "b", "", BOTTOM, "a G(c) H() d b"],
  ["into a group", "a", "G", GROUP_TOP, "G(a b c) H() d"],
  ["from group to group", "b", "H", GROUP_TOP, "a G(c) H(b) d"],
  ["beside a member", "a", "b", DOWN, "G(b a c) H() d"],
  ["within its group", "b", "c", DOWN, "a G(c b) H() d"],
  ["out of its group", "b", "a", UP, "b a G(c) H() d"],
  ["a whole group", "G", "d", DOWN, "a H() d G(b c)"],
  ["a group beside a member", "H", "b", UP, undefined],
  ["a group into a group", "H", "G", GROUP_TOP, undefined],
  ["onto itself", "a", "a", UP, undefined],
  ["over what is not there", "a", "x", UP, undefined],
] as const)("moves a layer %s", (_, source, over, order, expected) => {
  const after = applyCommand(grouped, { do: "moveItem", scene: "S", source, over, order });
  expect(after && layers(after)).toBe(expected);
});

test("a disbanded group's members take its place", () => {
  expect(layers(applyCommand(grouped, { do: "disbandGroup", scene: "S", group: "G" }))).toBe(
    "a b c H() d",
  );
});

test("settings are merged and unknown ones kept", () => {
  const after = applyCommands(sceneWith("a"), [
    { do: "setSource", source: "a", change: { settings: { file: "1.png", timePicker: { h: 1 } } } },
    { do: "setSource", source: "a", change: { settings: { file: "2.png" } } },
  ]);
  // The second change does not name `timePicker`, so it stays from the first; `file` is in both
  // and the later value counts.
  expect(after.sources["a"]?.settings).toEqual({ file: "2.png", timePicker: { h: 1 } });
});

describe("a source that was released", () => {
  // Both scenes now show the one source `a`; copying a scene makes no new sources.
  const copied = applyCommand(sceneWith("a"), {
    do: "copyScene",
    uuid: "T",
    scene: "S",
    name: "two",
  });
  test("stays while another scene shows it, then goes with its filters", () => {
    const one = applyCommands(copied ?? emptyProgramme, [
      { do: "createFilter", uuid: "f", type: "color_filter", name: "f" },
      { do: "addFilter", source: "a", filter: "f" },
      { do: "removeItem", scene: "S", source: "a" },
      { do: "releaseSource", source: "a" },
    ]);
    // S is empty and the source is released, but T still shows it.
    expect([layers(one), layers(one, "T"), "a" in one.sources]).toEqual(["", "a", true]);
    // With T goes the last layer of `a`. The filter was never released by itself: it goes because
    // its source does.
    const none = applyCommands(one, [{ do: "removeScene", scene: "T" }]);
    expect(["a" in none.sources, "f" in none.filters]).toEqual([false, false]);
  });
});

// Both scenes begin as `a b`. The layer `c` is added to S alone and `d` to both, then `a` is taken
// from S alone.
test("in director mode the viewers see a change only after the transition", () => {
  const directed = applyCommands(sceneWith("a", "b"), [
    { do: "setDirector", on: true, uuid: "out" },
    { do: "createSource", uuid: "c", type: SourceType.IMAGE, name: "c" },
    { do: "createSource", uuid: "d", type: SourceType.MEDIA, name: "d" },
    { do: "addItem", scene: "S", source: "c" },
    { do: "addItem", scene: "S", source: "d", onAir: true },
    { do: "removeItem", scene: "S", source: "a" },
    { do: "releaseSource", source: "a" },
    { do: "setTransform", scene: "S", source: "b", transform: { x: 50 } },
  ]);
  expect([layers(directed), onAir(directed)]).toEqual(["d c b", "d a b"]);
  // The last layer is `b`: its move to x 50 has reached S but not yet the viewers.
  expect(outputScene(directed)?.items.at(-1)?.transform.x).toBe(0);

  const shown = applyCommands(directed, [
    { do: "createSource", uuid: "e", type: SourceType.MEDIA, name: "e" },
    { do: "addItem", scene: "S", source: "e" },
    { do: "moveItem", scene: "S", source: "e", over: "b", order: UP },
    { do: "transitionSource", source: "e" },
  ]);
  // In S the next layer below `e` is `b`, which the viewers have too, so `e` is put just above it
  // there. The missing `c` and the leftover `a` stay as they were.
  expect([layers(shown), onAir(shown)]).toEqual(["d c e b", "d a e b"]);

  const after = applyCommands(directed, [{ do: "transition", duration: 300 }]);
  // The viewers' scene was the last to show the released `a`, so the transition also ends that
  // source.
  expect([onAir(after), "a" in after.sources]).toEqual(["d c b", false]);
  expect(outputScene(after)?.items.at(-1)?.transform.x).toBe(50);
});

test("viewers see everything in its place when the stream's picture changes its size", () => {
  const full = applyCommands(sceneWith("a", "G", "b"), [
    { do: "moveItem", scene: "S", source: "b", over: "G", order: GROUP_TOP },
    { do: "setStream", settings: { ResolutionType: Resolution.RESOLUTION_1080X1920 } },
    { do: "setTransform", scene: "S", source: "b", transform: { x: 540, scaleX: 1.5 } },
  ]);
  const small = applyCommands(full, [
    { do: "setStream", settings: { ResolutionType: Resolution.RESOLUTION_720X1280 } },
  ]);
  // The width goes from 1080 to 720, a factor of 2/3: x 540 becomes 360 and a scale of 1.5 becomes
  // 1. As `b` is a member of G, this also shows that members are reached.
  expect(placeOfB(small)).toMatchObject({ x: 360, scaleX: 1 });
  const turned = applyCommands(small, [{ do: "setStream", settings: { IsLandscape: true } }]);
  // No sizes of pictures have been handed in by placeTurned, and until then the transform is the
  // same as before the turn.
  expect(placeOfB(turned)).toEqual(placeOfB(small));
});

test.each([{ ResolutionType: Resolution.RESOLUTION_720X1280 }, { IsLandscape: true }])(
  "a guest stays on his tile of the host's window when the stream becomes %j",
  (settings) => {
    const call = applyCommands(sceneWith(), [
      { do: "setStream", settings: { ResolutionType: Resolution.RESOLUTION_1080X1920 } },
      { do: "createScene", uuid: "C", name: "call", internal: true },
      { do: "createSource", uuid: "g", type: SourceType.VIDEO_FRAME, name: "g" },
      { do: "addItem", scene: "C", source: "g" },
      { do: "setTransform", scene: "C", source: "g", transform: { y: 300, boundsWidth: 400 } },
    ]);
    const after = applyCommands(call, [{ do: "setStream", settings }]);
    // The whole scene is compared. Shrunk by 2/3 like the layers of the test above, the guest
    // would stand at y 200 and not at 300.
    expect(sceneOf(after, "C")).toEqual(sceneOf(call, "C"));
  },
);
const placeOfB = (programme: Programme) => itemOf(sceneOf(programme, "S"), "b")?.transform;
