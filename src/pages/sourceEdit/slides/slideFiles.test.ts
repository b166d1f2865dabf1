/*
 * Checks the list arithmetic behind the slide editor, with one-letter files joined into a word so
 * that an order reads at a glance.
 */
import { expect, test } from "vitest";

import { DropPosition } from "#common/sceneEditing.ts";
import {
  indexAfterDrop,
  movedFile,
  ownFiles,
  withFiles,
} from "#pages/sourceEdit/slides/slideFiles.ts";

const files = ["a", "b", "c", "d"];

// The doubled slash in "/tmp/x//copy" is collapsed, so the folders match. The lost copy has no
// entry and keeps its path.
test("copies are shown and sent as the host's own files", () => {
  const list = ["/tmp/x/1.png", "/home/2.png", "/tmp/x/lost.png"].map((value) => ({ value }));
  const copies = { "/tmp/x/1.png": "/home/1.png" };
  expect(ownFiles(list, "/tmp/x/", copies)).toEqual([
    "/home/1.png",
    "/home/2.png",
    "/tmp/x/lost.png",
  ]);
});

test.each([
  ["one gives way to several", 1, ["x", "y"], "axycd"],
  ["at the end they are added", 4, ["x"], "abcdx"],
])("%s", (_, index, chosen, result) => {
  expect(withFiles(files, index, chosen).join("")).toBe(result);
});

// Dropping 3 above 1 gives gap 1, which is not past 3 and stays 1.
test.each([
  ["below a later one", 0, "2", DropPosition.BOTTOM, "bcad"],
  ["above a later one", 0, "2", DropPosition.TOP, "bacd"],
  ["above an earlier one", 3, "1", DropPosition.TOP, "adbc"],
  ["onto itself", 2, "2", DropPosition.TOP, "abcd"],
])("dropped %s", (_, from, overId, position, result) => {
  const to = indexAfterDrop(from, { overId, position });
  expect(movedFile(files, from, to).join("")).toBe(result);
});
