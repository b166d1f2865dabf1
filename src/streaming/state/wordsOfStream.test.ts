import { expect, test } from "vitest";

import { type StreamFacts, wordsOfStream } from "#streaming/state/wordsOfStream.ts";

const off: StreamFacts = {
  isSeen: false,
  stillBy: undefined,
  isPaused: false,
  isPrivate: false,
  unheard: undefined,
};
const on = { ...off, isSeen: true };

test.each<[string, StreamFacts, unknown[]]>([
  ["before the start", { ...off, unheard: "lost" }, [undefined, undefined, undefined, false]],
  ["on the air", on, ["直播中", "public", undefined, false]],
  ["alone", { ...on, isPrivate: true }, ["直播中", "private", undefined, false]],
  ["unheard", { ...on, unheard: "muted" }, ["直播中", "public", "muted", false]],
  ["without a line", { ...on, stillBy: "line" }, ["推流已中断", "trouble", undefined, false]],
  ["sent by nobody", { ...on, stillBy: "program" }, ["推流已中断", "trouble", undefined, true]],
  ["paused", { ...off, isPaused: true }, ["直播已暂停", undefined, undefined, false]],
  // its last picture may still be on its way
  [
    "paused with a dead line",
    { ...off, isPaused: true, stillBy: "line" },
    ["直播已暂停", undefined, undefined, false],
  ],
])("%s", (_, facts, [text, frame, voice, isTold]) => {
  const words = wordsOfStream(facts);
  expect([words.sign?.text, words.frame, words.voice, words.notice !== undefined]).toEqual([
    text,
    frame,
    voice,
    isTold,
  ]);
});
