/*
 * Runs `ScenesFile` against a real temporary folder and checks what a later reader finds there.
 * Programmes are built from commands, written through one `ScenesFile` and mostly read through a
 * new one, so the answer comes from the files and not from memory. The replaced `fsync` and the
 * shared `disk` decide when a write counts as settled: at once, or when a test calls the stored
 * callback.
 */
import { mkdtempSync, rmSync, truncateSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { ScenesFile } from "#platform/media/main/scenesFile.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import {
  DEFAULT_MICROPHONE,
  emptyProgramme,
  itemOf,
  outputScene,
  type Programme,
} from "#platform/media/programme/programme.ts";
import { applyReport } from "#platform/media/programme/running.ts";
import { type Kept, nothingKept } from "#platform/media/programme/savedScenes.ts";

/** Absent: the disk has everything at once. Else what it is still busy with. */
let disk: ((error: Error | null) => void)[] | undefined;
// With `disk` undefined the callback runs inside `write`, so the file counts as settled when
// `write` returns. The real function's own properties are copied over to fit its type.
vi.mock(import("node:fs"), async (original) => {
  const real = await original();
  const fsync: typeof real.fsync = Object.assign(
    (_file: number, done: (error: Error | null) => void) => (disk ? disk.push(done) : done(null)),
    real.fsync,
  );
  return { ...real, fsync };
});

let folder: string;
// `ScenesFile` picks its account from the directories it finds, so folders left by another test
// would change which scenes are open.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "scenes-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

const open = () => new ScenesFile(folder, () => {});
const kept = (programme: Programme): Kept => ({ ...nothingKept, programme });
/**
 * Scene `S` must exist before these commands are applied.
 */
const picture = (uuid: string): Command[] => [
  {
    do: "createSource",
    uuid,
    type: SourceType.IMAGE,
    name: uuid,
    settings: { file: `${uuid}.png` },
  },
  { do: "addItem", scene: "S", source: uuid },
];
const made = applyCommands(emptyProgramme, [
  { do: "createScene", uuid: "S", name: "新场景" },
  { do: "createScene", uuid: "P", name: "pureflow", internal: true },
  { do: "setCurrentScene", scene: "S" },
  ...picture("a"),
  { do: "createSource", uuid: "G", type: SourceType.GROUP, name: "分组" },
  { do: "addItem", scene: "S", source: "G" },
  { do: "moveItem", scene: "S", source: "a", over: "G", order: 4 },
  { do: "setTransform", scene: "S", source: "a", transform: { x: 12, rotation: 90 } },
  { do: "createFilter", uuid: "f", type: "color_filter", name: "f", settings: { unknown: [1] } },
  { do: "addFilter", source: "a", filter: "f" },
  ...picture("passing"),
  { do: "setSource", source: "passing", change: { saved: false } },
  { do: "setSound", source: DEFAULT_MICROPHONE, sound: { volume: 40 } },
]);

test("scenes, groups, places, filters and volumes are as before; what is not kept is gone", () => {
  const [ending, settings] = [{ after: 5000 }, { unknown: [2] }];
  const now = applyCommands(made, [
    ...picture("going"),
    { do: "setSource", source: "going", change: { ending } },
    { do: "setMeanwhile", filter: "f", meanwhile: { settings, ending } },
  ]);
  open().write(kept(now));
  // `passing` is marked `saved: false`. It was added last and stands first in the scene, so
  // `slice(1)` takes its item off. `going` has an ending and is dropped too, and `f` comes back
  // with its settings `[1]`, not the passing `[2]`.
  const { passing: _, ...sources } = made.sources;
  expect(open().read()?.programme).toEqual({
    ...made,
    sources,
    scenes: [{ ...made.scenes[0], items: made.scenes[0]?.items.slice(1) }],
  });
});

test("the viewers' own picture of director mode is kept, and what only they still have goes with it", () => {
  const onAir = applyCommands(made, [
    { do: "setDirector", on: true, uuid: "O" },
    { do: "releaseSource", source: "a" },
    { do: "removeItem", scene: "S", source: "a" },
  ]);
  open().write(kept(onAir));
  const read = open().read()!.programme;
  expect(itemOf(outputScene(read), "a")).toEqual(itemOf(outputScene(onAir), "a"));
  expect(itemOf(read.scenes[0], "a")).toBeUndefined();
  // Until this transition the output scene still shows `a`, which keeps the released source alive;
  // afterwards nothing uses it.
  const next = applyCommands(read, [{ do: "transition", duration: 0 }]);
  expect(Object.keys(next.sources)).not.toContain("a");
});

test("a film that was over and had gone is still so", () => {
  const { programme, running } = kept(made);
  const sources = { a: { isCleared: true }, passing: { isCleared: true } };
  open().write({ programme, running: applyReport(running, { sources }) });
  const facts = open().read()?.running.sources;
  expect(facts).toEqual({ a: expect.objectContaining({ isCleared: true }) });
});

test("each account has its own; the first one's are those from before, and the last one's are open", () => {
  open().write(kept(made));
  const first = open();
  first.open("1");
  first.write(kept(made));
  const second = open();
  expect(second.account).toBe("1");
  second.open("2");
  expect(second.read()).toBeUndefined();
  second.write(kept(applyCommands(made, picture("b"))));
  // The account whose folder changed last is opened first. Both folders may be written within the
  // same clock tick, so `1` is made clearly older.
  utimesSync(join(folder, "1"), 0, 0);
  const last = open();
  expect(last.account).toBe("2");
  expect(last.ofOthers().map(({ sources }) => "b" in sources)).toEqual([false]);
  expect("b" in last.read()!.programme.sources).toBe(true);
});

test("a file cut in half: the one before is used, and the next write keeps it", () => {
  const file = open();
  file.write(kept(made));
  file.write(kept(applyCommands(made, picture("b"))));
  const current = join(folder, "scenes.json");
  // The cut leaves JSON that does not parse, so reading falls back to `scenes.previous.json`, made
  // from the first write.
  truncateSync(current, 900);
  const read = open().read();
  expect(Object.keys(read?.programme.sources ?? {})).toContain("a");
  expect(Object.keys(read?.programme.sources ?? {})).not.toContain("b");

  // The damaged current file is not linked over the previous one, so emptying the new file brings
  // back the same scenes as before.
  open().write(kept(applyCommands(made, picture("c"))));
  writeFileSync(current, "");
  expect(open().read()).toEqual(read);
});

test("nobody waits for a busy disk, and what it surely has stays until it has another", () => {
  const file = open();
  file.write(kept(made));
  disk = [];
  const write = (name: string) => file.write(kept(applyCommands(made, picture(name))));
  const afterPowerCut = () => {
    writeFileSync(join(folder, "scenes.json"), "");
    return Object.keys(open().read()?.programme.sources ?? {}).filter((name) =>
      "abcd".includes(name),
    );
  };
  const refused = vi.fn();
  file.onRefused = refused;
  write("b");
  write("c");
  expect(file.isSettling).toBe(true);
  // This answers for `b`, whose place `c` has already taken, so the current file stays unsure and
  // writing `d` leaves the previous file with `a` alone.
  disk[0]!(null);
  write("d");
  expect(afterPowerCut()).toEqual(["a"]);

  // The current file is empty now, so this write leaves the previous one as it is. Once the last
  // callback reports success, `b` is sure, and writing `c` makes it the previous file.
  write("b");
  for (const done of disk.slice(1)) done(null);
  expect(file.isSettling).toBe(false);
  write("c");
  expect(afterPowerCut()).toEqual(["a", "b"]);
  disk.at(-1)(new Error("no room"));
  expect(refused).toHaveBeenCalledOnce();
  // Left as an array, it would keep later writes from settling.
  disk = undefined;
});
