import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, rmSync, statSync, utimesSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterAll, expect, test, vi } from "vitest";

import { DiagnosisTipType as Tip } from "#common/diagnosis.ts";
import { SourceType } from "#common/sources.ts";
import { makeSmaller, readFilm, removeUnusedFilms } from "#platform/media/main/diagnosis/films.ts";
import { reduceFilm } from "#platform/media/main/diagnosis/reduceFilm.ts";
import { troublesOfFilm } from "#platform/media/main/diagnosis/rules.ts";
import type { Session } from "#platform/media/main/session.ts";

// films give way to all else that runs: here they would wait until the other tests are over
vi.mock("node:os", async (original) => ({
  ...(await original<typeof import("node:os")>()),
  setPriority: () => {},
}));

const folder = mkdtempSync(join(tmpdir(), "films-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const make = (name: string, source: string, codec: string) => {
  const path = join(folder, name);
  const args = ["-v", "error", "-f", "lavfi", "-i", source, ...codec.split(" "), path];
  execFileSync("ffmpeg", args);
  return path;
};

test("a film that costs too much becomes a smaller one, which its source plays from then on", async () => {
  const film = make(
    "large; $(film).mp4",
    "testsrc2=s=1080x2160:r=64:d=0.5,noise=alls=40:allf=t",
    "-c:v libx264 -preset ultrafast -pix_fmt yuv420p",
  );
  const large = await readFilm(film);
  expect(large && troublesOfFilm(large)).toEqual([
    Tip.MEDIA_RESOLUTION,
    Tip.MEDIA_BITRATE,
    Tip.MEDIA_FPS,
  ]);
  const source = { type: SourceType.MEDIA, settings: { input: film, looping: true } };
  const applied: unknown[] = [];
  const session = {
    programme: { sources: { one: source } },
    apply: (commands: readonly unknown[]) => applied.push(...commands),
  } as unknown as Session;
  expect(await reduceFilm(session, "one", join(folder, "smaller"), () => {})).toBe(true);
  const smaller = await makeSmaller(film, join(folder, "smaller")); // made once
  expect(applied).toEqual([
    { do: "setSource", source: "one", change: { settings: { input: smaller } } },
  ]);
  const small = await readFilm(smaller);
  expect(small).toMatchObject({ width: 960, height: 1920 });
  expect(small && troublesOfFilm(small)).toEqual([]);
  expect(statSync(smaller).size).toBeLessThan(statSync(film).size);

  await removeUnusedFilms(join(folder, "smaller"), new Set());
  expect(existsSync(smaller)).toBe(true); // the host may still want it
  utimesSync(smaller, 0, 0);
  await removeUnusedFilms(join(folder, "smaller"), new Set([smaller]));
  expect(existsSync(smaller)).toBe(true);
  await removeUnusedFilms(join(folder, "smaller"), new Set());
  expect(existsSync(smaller)).toBe(false);
});

test("one with transparent parts stays as it is, and what is no film is none", async () => {
  const clear = make("clear.mov", "color=red@0.5:s=64x64:d=0.2,format=rgba", "-c:v qtrle");
  expect(await readFilm(clear)).toMatchObject({ isTransparent: true });
  expect(await readFilm(folder)).toBeNull();
});
