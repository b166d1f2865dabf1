import { expect, test } from "vitest";

import { type StreamFacts, wordsOfStream } from "#streaming/state/wordsOfStream.ts";

const off: StreamFacts = {
  isSeen: false,
  stillBy: undefined,
  isPaused: false,
  isPrivate: false,
  unheard: undefined,
  loss: undefined,
  isConnected: false,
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

const loss = { text: "断了", since: 1000, hasStopped: true };
const broken: StreamFacts = { ...on, stillBy: "line", loss };

test.each<[string, StreamFacts, number | undefined]>([
  ["a line that is lost", broken, 3500],
  ["one that stands again, and gives no pictures yet", { ...broken, isConnected: true }, 6000],
  ["one that is back", { ...on, loss }, undefined],
  ["one that was lost when he paused", { ...off, isPaused: true, loss }, undefined],
  [
    "one by which he has never come on the air",
    { ...off, loss: { ...loss, hasStopped: false } },
    3500,
  ],
  ["the same when he has", { ...on, loss: { ...loss, hasStopped: false } }, undefined],
])("of %s he reads in a dialog from then on", (_, facts, from) => {
  expect(wordsOfStream(facts).dialog?.from).toBe(from);
});

test("in a live that only he can see nothing speaks of viewers", () => {
  for (const stillBy of [undefined, "line", "sender", "program"] as const)
    expect(JSON.stringify(wordsOfStream({ ...on, isPrivate: true, stillBy }))).not.toContain(
      "观众",
    );
});
