import { expect, test } from "vitest";

import {
  areSameSlides,
  fileNameOf,
  isNetworkFile,
  slidesIn,
  withPath,
} from "#streaming/direction/answers/sourceRules.ts";

const every = (path: string) => ({ file: path, local_file: path, input: path });

test("a path stands under each of its names, and nothing else gets one", () => {
  const cases: [object, object][] = [
    [{ file: "/a.png", local_file: "/old.png" }, every("/a.png")],
    [
      { input: "/a.png", looping: true },
      { ...every("/a.png"), looping: true },
    ],
    [{ file: "" }, every("")],
    [{ looping: true }, { looping: true }],
  ];
  for (const [given, expected] of cases) expect(withPath({ ...given })).toEqual(expected);
});

test("files of the local network are told from local ones and from streams", () => {
  const paths = {
    "\\\\studio\\video.mp4": true,
    "//192.168.1.20/share/video.mp4": true,
    "/mnt/192.168.1.20/video.mp4": true,
    "rtmp://192.168.1.20/live": false,
    "/home/host/1.2.3 final.mp4": false,
    "C:\\videos\\a.mp4": false,
    "": false,
  };
  const found = Object.keys(paths).map((path) => [path, isNetworkFile(path)]);
  expect(Object.fromEntries(found)).toEqual(paths);
});

test("names and slides are read in every form", () => {
  expect(["/a/b.png", "C:\\a\\b.png", "b.png", ""].map(fileNameOf)).toEqual([
    "b.png",
    "b.png",
    "b.png",
    "",
  ]);
  expect(slidesIn({ files: [{ value: "/a.png" }, null] })).toEqual(["/a.png", ""]);
  expect(slidesIn({ files: "/a.png" })).toEqual([]);
});

test("a slide show that shows copies of the wanted pictures has not changed", () => {
  const originals = { "/copy.png": "/a.png" };
  const cases: [string[], string[], boolean][] = [
    [["/a.png"], ["/copy.png"], true],
    [["/b.png"], ["/copy.png"], false],
    [["/a.png"], ["/copy.png", "/b.png"], false],
    [[], [], true],
  ];
  for (const [wanted, shown, same] of cases)
    expect(areSameSlides(wanted, shown, originals)).toBe(same);
});
