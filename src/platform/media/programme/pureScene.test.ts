/*
 * Checks which layers remain in the picture without overlays. `layers` turns a short list of names
 * into commands, applies them to the empty programme and returns the sources that `pureScene`
 * keeps, top first.
 */
import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
import { pureScene } from "#platform/media/programme/pureScene.ts";

/**
 * The film is made as an image here, so only its name can mark it.
 */
const fullNames: Readonly<Record<string, string>> = {
  film: "unvisibleTimemovingVideoSourceNamePrefix_1",
};

/** From the top; "c" is a camera, "film" the service's, everything else a picture; "-" hides. */
function layers(names: readonly string[]): readonly string[] | undefined {
  // Worked from the bottom up, so that the first name is added last and lies on top.
  const commands = names.toReversed().flatMap((given): Command[] => {
    const source = given.replace("-", "");
    const type = source.startsWith("c") ? SourceType.CAMERA : SourceType.IMAGE;
    const name = fullNames[source] ?? source;
    return [
      { do: "createSource", uuid: source, type, name },
      { do: "addItem", scene: "S", source },
      { do: "setFlags", scene: "S", source, flags: { visible: source === given } },
    ];
  });
  const programme = applyCommands(emptyProgramme, [
    { do: "createScene", uuid: "S", name: "S" },
    { do: "setCurrentScene", scene: "S" },
    ...commands,
  ]);
  return pureScene(programme)?.items.map(({ source }) => source);
}

// A hidden film still marks where the cut is made, but is then filtered out with the other hidden
// layers, leaving "c". The two undefined results differ: one scene has no layer to cut at, the
// other has fewer than two layers.
test.each([
  ["what lies above the camera is gone", ["a", "b", "c", "d", "e"], ["c", "d", "e"]],
  ["what is hidden below it too", ["a", "c", "-d", "e"], ["c", "e"]],
  ["a hidden camera is none: the next one counts", ["a", "-c", "b", "c2", "d"], ["c2", "d"]],
  ["the service's film stands for the camera, also hidden", ["a", "-film", "c"], ["c"]],
  ["without a camera there is nobody to be seen", ["a", "b"], undefined],
  ["a camera alone is the same picture", ["c"], undefined],
])("%s", (_, given, shown) => expect(layers(given)).toEqual(shown));
