/*
 * Follows a session with KeptPlaces on a real folder and reads the file back as a program that
 * starts again would. While the session is followed the film's place and play state come back;
 * after close nothing does.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import { MediaPlayState } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { KeptPlaces } from "#platform/media/main/keptPlaces.ts";
import { Session } from "#platform/media/main/session.ts";
import { applyCommands } from "#platform/media/programme/commands.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
import { nothingKept } from "#platform/media/programme/savedScenes.ts";

const nothing = () => {};

test("a film stands where it was when the program died, and at its beginning after an end in order", async () => {
  const folder = mkdtempSync(join(tmpdir(), "places-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The film must be in the programme, since addTo passes over places whose source is not there.
  const programme = applyCommands(emptyProgramme, [
    { do: "createScene", uuid: "S", name: "一" },
    { do: "createSource", uuid: "film", type: SourceType.MEDIA, name: "film" },
    { do: "addItem", scene: "S", source: "film" },
  ]);
  const path = join(folder, "places.json");
  // A new KeptPlaces each time, so that what comes back can only come from the disk.
  const restored = () => new KeptPlaces(path).addTo({ ...nothingKept, programme });
  const session = new Session(restored(), { on: nothing, handle: nothing } as never, nothing);
  const places = new KeptPlaces(path);
  places.follow(session, nothing);

  const place = { pos: 12, duration: 60, index: 0, total: 1 };
  // A place kept without a valid play state is dropped when it is read, so the state is reported
  // too.
  session.report({ sources: { film: { media: MediaPlayState.PAUSED } } });
  session.tell({ type: NativeCallbackType.INPUT_MEDIA_POS, owner: "film", info: place });
  // The file is written by a timer every 100 ms, so the place arrives only after a while.
  await expect.poll(() => restored().places).toEqual({ film: place });
  expect(restored().running.sources["film"]?.media).toBe(MediaPlayState.PAUSED);
  places.close();
  expect(restored().places).toEqual({});
});
