import { expect, test } from "vitest";

import { type BeautyDocument, chooseVersion } from "#renderer/remote/beauty/beautyDocument.ts";
import { beautyTables } from "#renderer/remote/beauty/beautyTables.ts";

const document: BeautyDocument = {
  configVersion: [
    {
      configName: "ZDVPyxoFilterConfig",
      version: "2",
      versionByUserId: [
        { userId: [7], version: "1" },
        { userId: ["7", "8"], version: "3" },
      ],
      versionByClientVersion: [{ client_version: "7.5.0", version: "1" }],
    },
  ],
  ZDVPyxoFilterConfig: [
    { version: "1", client_version: { min_version: "7.9.0", max_version: "7.10.0" } },
    { version: "2" },
    { version: "3" },
  ],
};

test.each([
  ["the later entry that lists the user", "7", "7.5.0", "3"],
  ["this very client", "9", "7.5.0", "1"],
  ["the least of a range", "9", "7.9.0", "1"],
  ["not the most of it", "9", "7.10.0", "2"],
])("%s settles the version", (_, userId, clientVersion, version) => {
  expect(chooseVersion(document, { userId, clientVersion }, () => {}).version).toBe(version);
});

test("without a rule the first version holds", () => {
  const user = { userId: "7", clientVersion: "1.0.0" };
  expect(chooseVersion({ ...document, configVersion: [] }, user, () => {}).version).toBe("1");
});

test("the editor's tables follow the document's order and leave out what this client lacks", () => {
  const choice = { name: "natural", name_text: "自然", type: 1, ext: { imageUrl: "n.png" } };
  const node = { name: "leg", sub_type_field: "legType", sub_module: [choice] };
  const tables = beautyTables(
    {
      version: "1",
      modules: {
        module: [
          { name: "body", sub_module: [node, { name: "waist" }] },
          { name: "face", ext: { cameraImage: { image: "f.png", choice: "f-on.png" } } },
        ],
        moduleGroup: [
          {
            type: "mt_sub_module",
            height: 2,
            mt_sub_module: [
              {
                name: "长腿",
                height: 2,
                pro_name_key: { key: "body_leg", value: "LongLeg", show_type: "1" },
              },
              {
                name: "细腰",
                height: 1,
                pro_name_key: { key: "body_waist", value: "Waist", lowestVersion: "7.30.0" },
              },
            ],
          },
          {
            type: "my_sub_module",
            height: 1,
            my_sub_module: [
              {
                name: "脸型",
                height: 1,
                pro_info: [
                  { name: "瘦脸", height: 1, pro_name_key: { key: "face", value: "ThinFace" } },
                ],
              },
            ],
          },
        ],
      },
    },
    "7.21.2",
    () => {},
  );
  expect(tables.sortCameraTabs).toEqual(["my_sub_module", "mt_sub_module"]);
  expect(tables.keyMap).toEqual({
    face: "ThinFace",
    body_leg: "LongLeg",
    "body_leg.legType": "legType",
    "body_leg.natural": "natural",
    body_waist: "Waist",
  });
  expect(tables.myCameraShowConfig["脸型"]).toEqual([
    expect.objectContaining({ label: "瘦脸", image: "f.png", checked: "f-on.png", type: 0 }),
  ]);
  expect(Object.keys(tables.mtCameraShowConfig)).toEqual(["LongLeg"]);
  expect(tables.mtCameraShowConfig["LongLeg"]?.children).toEqual([
    { label: "自然", propertyName: "natural", enumValue: 1, image: "n.png", docLink: "" },
  ]);
});
