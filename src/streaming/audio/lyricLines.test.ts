import { expect, test } from "vitest";

import { lineAt, readLyrics } from "#streaming/audio/lyricLines.ts";

test("the line that is sung, also one that comes twice", () => {
  const lyrics = readLyrics("[ti:歌]\n[00:05.50]第二\r\n[00:01.00][01:00:25]第一\n没有时间");
  expect([0, 1, 5.6, 60, 61].map((time) => lineAt(lyrics, time))).toEqual([
    "",
    "第一",
    "第二",
    "第二",
    "第一",
  ]);
});
