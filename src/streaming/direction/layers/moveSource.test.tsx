/*
 * Drops rows of the source list on one another and compares the order that results, front to back,
 * with an expected string. Each case arranges a scene of its own in the one test engine, so no
 * case depends on what another has moved.
 */
import { expect, test } from "vitest";

import { DropPosition } from "#common/sceneEditing.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { moveSource } from "#streaming/direction/layers/moveSource.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { directorStore } from "#streaming/state/directorStore.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { TOP, BOTTOM, MORE_RANGE_TOP, MORE_RANGE_BOTTOM } = DropPosition;
const { streaming } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;

/** Front to back: a, b, a group of c and d, and a sound of the program's own. */
function arrange(scene: string) {
  streamSdk.addSceneByName(scene);
  const add = (name: string) => addSource(streamSdk, SourceType.IMAGE, name, {});
  add(INVISIBLE_SOURCE_MARK);
  // New sources land in front, so everything is added from back to front: the program's own first,
  // a last.
  const [d, c] = [add("d"), add("c")];
  const current = streamSdk.getCurrentScene()!;
  const group = current.addGroupSource(d);
  current.moveOrder({ activeSource: c, overSource: group, isTop: true });
  group.setName("g");
  add("b");
  add("a");
  return { current, group };
}

// The expected text lists members in brackets after their group. A drop on the group itself puts
// the row first inside it, even at BOTTOM: a on g gives "b g(a c d)".
test.each([
  ["a", "b", BOTTOM, "b a g(c d)"],
  ["b", "a", TOP, "b a g(c d)"],
  ["a", "g", BOTTOM, "b g(a c d)"],
  ["a", "d", TOP, "b g(c a d)"],
  ["d", "b", BOTTOM, "a b d g(c)"],
  ["g", "a", TOP, "g(c d) a b"],
  ["d", "d", MORE_RANGE_BOTTOM, "a b g(c) d"],
  ["c", "a", MORE_RANGE_TOP, "c a b g(d)"],
  ["a", "a", MORE_RANGE_TOP, "a b g(c d)"],
])("%s let go on %s, %i: %s", (active, over, position, expected) => {
  // The three values together differ in each case, which gives each scene a name of its own.
  const { current, group } = arrange(`${active}${over}${position}`);
  const idOf = (name: string) => current.findSourceByName(name)?.id ?? "";
  moveSource(idOf(active), { overId: idOf(over), position });
  const shown = current.sources.map(({ name, childSource }) =>
    childSource.length > 0 ? `${name}(${childSource.map((child) => child.name).join(" ")})` : name,
  );
  // The program's own source must stay last, also when d is let go beyond the bottom.
  expect(shown.join(" ")).toBe(`${expected} ${INVISIBLE_SOURCE_MARK}`);
  // The list opens only for a drop on the group's own row; a drop on its member d also lands
  // inside but leaves it as it is.
  expect(directorStore.openList.includes(group.id)).toBe(over === "g");
});
