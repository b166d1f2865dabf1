/*
 * Tests the helpers for kept scenes on plain data: listing and counting files, finding sources,
 * naming, and turning ids and addresses into file names. The last test is a round trip: a
 * transform is described as for upload, flattened to text, and applied step by step to a plain
 * item, which must end up equal to the original.
 */
import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { describeTransform, readTransform } from "#platform/media/client/preview/transformInfo.ts";
import { type Item, plainTransform, type Transform } from "#platform/media/programme/programme.ts";
import {
  countSceneSources,
  findSceneSource,
  flattenTransformInfo,
  hasSize,
  isSyncableSource,
  type KeptSource,
  listSceneCdnFiles,
  mirrorOf,
  placingSteps,
  restoredSceneName,
  sceneTaskKey,
} from "#streaming/direction/cloudScenes/keptScene.ts";

const cdnHttpUrl = "https://cdn/a/vase.png";
/**
 * The group's own file is marked as lying on the web, yet its members are still searched. "folder"
 * has an address that ends in a slash and so yields no file name; "lost" has no address.
 */
const group: KeptSource = {
  id: "group",
  type: SourceType.GROUP,
  httpFile: true,
  cdnHttpUrl,
  childSource: [
    { id: "vase", type: SourceType.IMAGE, cdnHttpUrl },
    { id: "folder", type: SourceType.IMAGE, cdnHttpUrl: "https://cdn/a/" },
    { id: "lost", type: SourceType.IMAGE },
  ],
};
const sourceList = [group, { id: "camera", type: SourceType.CAMERA }];

test("a kept scene's files are found in groups too; what lies on the web by itself is not fetched", () => {
  expect(listSceneCdnFiles(sourceList, "/kept/1_2")).toEqual([
    { id: "vase", fileName: "vase.png", cdn: cdnHttpUrl, locaFilePath: "/kept/1_2/vase.png" },
  ]);
  // One for the group, three for its members and one for the camera.
  expect(countSceneSources({ id: 1, sourceList })).toBe(5);
  expect(group.childSource?.map(isSyncableSource)).toEqual([true, true, false]);
  // The group itself is not found, because its members stand in for it in the search.
  const found = ["lost", "camera", "group"].map((id) => findSceneSource(id, { id: 1, sourceList }));
  expect(found.map((source) => source?.id)).toEqual(["lost", "camera", undefined]);
});

test.each([
  [[], "讲解-云端"],
  [["讲解-云端"], "讲解-云端1"],
  [["讲解-云端2", "讲解-云端7", "别的"], "讲解-云端8"],
])("beside %j a fetched scene is called %s", (names, name) => {
  // The bare name counts as 0, so the next is 1; with 2 and 7 taken the highest decides, giving 8,
  // and the gap between them stays unused.
  expect(restoredSceneName("讲解", names)).toBe(name);
});

test("a place without a size is none", () => {
  const empty = '"大小":{"width":0,"height":0}';
  // The third place has no size, but its bounds type of 2 is enough on its own.
  const places = ['{"大小":{"width":9,"height":9}}', `{${empty}}`, `{${empty},"边框类型":2}`, "{}"];
  expect(places.map(hasSize)).toEqual([true, false, true, false]);
});

test("an address or a name of the service never leads out of the scenes' folder", () => {
  const template = { id: "../../a", rule: { id: "b/..\\c" } };
  // The key here becomes "--..-a_b-..-c": separators and leading dots turn into dashes, while
  // inner dots stay as part of one name.
  expect(sceneTaskKey(template)).not.toMatch(/[\\/]|^\./);
  const files = ["https://a/..", "https://a/b/../", "https://a/x.png?to=/etc/y"].map((cdn) => ({
    id: cdn,
    cdnHttpUrl: cdn,
  }));
  expect(listSceneCdnFiles(files, "/kept").map(({ fileName }) => fileName)).toEqual(["x.png"]);
});

/** Each has a value that a new source has too: its size, or where its alignment point lies. */
test.each<[what: string, place: Partial<Transform>]>([
  ["cropped", { crop: { left: 50, right: 50, top: 0, bottom: 0 }, scaleX: 2, scaleY: 2 }],
  ["held in its middle", { alignment: 4, rotation: 90 }],
  ["mirrored", { scaleX: -1, scaleY: 1 }],
  ["mirrored and made larger", { scaleX: -2, scaleY: 3 }],
])("a picture that was %s comes back as it was", (_, place) => {
  // At 200 by 100, the cropped case leaves 100 by 100 and doubles it to 200 by 200. Its width then
  // equals that of the uncropped picture, which is why the crop has to be applied before the size
  // is compared.
  const stage = { sizeOf: () => ({ width: 200, height: 100 }) };
  const flags = { visible: true, locked: false, selected: false, uneditable: false };
  const itemWith = (transform: Partial<Transform>): Item => ({
    source: "a",
    transform: { ...plainTransform, ...transform },
    ...flags,
  });
  const described = { ...describeTransform(itemWith(place), stage), ...mirrorOf(place) };
  const info = flattenTransformInfo(JSON.stringify(described));
  // Each step is read against the item as the step before left it, so the order of the steps is
  // tested too.
  let item = itemWith({});
  for (const step of placingSteps(info))
    for (const { transform } of readTransform(
      item,
      JSON.parse(step) as Record<string, unknown>,
      stage,
    ))
      item = itemWith({ ...item.transform, ...transform });
  expect(item).toEqual(itemWith(place));
});
