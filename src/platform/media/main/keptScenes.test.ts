/*
 * Drives KeptScenes with a session and a ScenesFile on a real folder, while fake timers decide
 * when its delayed saves fall due. It goes from a slow save to a quick one, then to one that waits
 * for the disk, and ends with one on demand.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { KeptScenes } from "#platform/media/main/keptScenes.ts";
import { ScenesFile } from "#platform/media/main/scenesFile.ts";
import { Session } from "#platform/media/main/session.ts";
import { nothingKept } from "#platform/media/programme/savedScenes.ts";

const nothing = () => {};

test("what viewers see is kept at once, other changes together a little later, all of it when somebody asks", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const folder = mkdtempSync(join(tmpdir(), "scenes-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = new ScenesFile(folder, nothing);
  const session = new Session(nothingKept, { on: nothing, handle: nothing } as never, nothing);
  // It listens to the session from here on, so it has to exist before the first change.
  const kept = new KeptScenes({ session, file, log: nothing, onRefused: nothing, onLost: nothing });
  const onDisk = () => file.read()?.programme;

  session.apply([
    { do: "createScene", uuid: "A", name: "一" },
    { do: "createScene", uuid: "B", name: "二" },
  ]);
  vi.advanceTimersByTime(4000);
  expect(onDisk()).toBeUndefined();
  session.apply([{ do: "setCurrentScene", scene: "B" }]);
  // The save due after 5000 ms has 1000 left; the change of scene asks for one in 200, which is
  // sooner and replaces it.
  vi.advanceTimersByTime(500);
  expect(onDisk()?.currentScene).toBe("B");
  const film = { uuid: "film", type: SourceType.TEXT, name: "film", settings: {} };
  session.apply([{ do: "createSource", ...film }]);
  session.apply([{ do: "addItem", scene: "B", source: "film" }]);
  await vi.waitFor(() => expect(onDisk()?.scenes[1]?.items).toHaveLength(1)); // the disk settles first
  session.apply([{ do: "setCurrentScene", scene: "A" }]);
  // No time passes before the check, so only this direct save can have written scene A.
  kept.save();
  expect(onDisk()?.currentScene).toBe("A");
});
