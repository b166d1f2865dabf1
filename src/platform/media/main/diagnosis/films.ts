import { execFile } from "node:child_process";
import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";

import { writeFilm } from "#platform/media/main/writeFilm.ts";
import { isOnlineAddress, type FilmFigures } from "#platform/media/programme/films.ts";

const run = promisify(execFile);
const PATIENCE = 10_000;
const ASK =
  "-v error -select_streams v:0 -show_entries stream=width,height,avg_frame_rate,pix_fmt:format=bit_rate -of json";

interface Described {
  readonly streams?: readonly {
    readonly width?: number;
    readonly height?: number;
    readonly avg_frame_rate?: string;
    readonly pix_fmt?: string;
  }[];
  readonly format?: { readonly bit_rate?: string };
}

/** By address and, for a file, its last change: reading a film takes its time. */
const known = new Map<string, Promise<FilmFigures | null>>();

/** Nothing for what is no film, or cannot be read. */
export async function readFilm(address: string): Promise<FilmFigures | null> {
  const isOnline = isOnlineAddress(address);
  const changed = isOnline
    ? 0
    : await stat(address)
        .then(({ mtimeMs }) => mtimeMs)
        .catch(() => 0);
  const key = `${address} ${changed}`;
  const figures = known.get(key) ?? describe(address, isOnline);
  known.set(key, figures);
  return figures;
}

async function describe(address: string, isOnline: boolean): Promise<FilmFigures | null> {
  try {
    const input = isOnline ? address : `file:${address}`;
    const { stdout } = await run("ffprobe", [...ASK.split(" "), input], { timeout: PATIENCE });
    const { streams: [picture] = [], format } = JSON.parse(stdout) as Described;
    if (!picture) return null;
    const [count = 0, of = 1] = (picture.avg_frame_rate ?? "").split("/").map(Number);
    return {
      width: picture.width ?? 0,
      height: picture.height ?? 0,
      fps: of > 0 ? count / of : 0,
      bitrate: Number(format?.bit_rate ?? 0),
      isOnline,
      isTransparent: /^(yuva|rgba|bgra|argb|abgr|gbrap)/.test(picture.pix_fmt ?? ""),
    };
  } catch {
    return null;
  }
}

/**
 * Within a square of 1920 pixels, at most 30 pictures a second, and no more bits than a live has. `first`:
 * filters that come before.
 */
export const smallerPictures = (...first: readonly string[]): readonly string[] => [
  ..."-c:v libx264 -preset veryfast -crf 23 -maxrate 5M -bufsize 2M".split(" "),
  ..."-pix_fmt yuv420p -g 60 -fpsmax 30 -vf".split(" "),
  [
    ...first,
    "scale='min(1920,iw)':'min(1920,ih)':force_original_aspect_ratio=decrease:force_divisible_by=2",
  ].join(),
];
export const smallerSound = "-c:a aac -b:a 160k".split(" ");

/** Makes a smaller film of a local one, once for each. Gives its path; fails with the reason. */
export async function makeSmaller(film: string, folder: string): Promise<string> {
  const { size: largest } = await stat(film);
  const parts = ["-map", "0:v:0", "-map", "0:a:0?"];
  const options = [...parts, ...smallerPictures(), ...smallerSound];
  return writeFilm({ film, folder, options, largest });
}

const WEEK = 7 * 24 * 3600 * 1000;

/** Those that no scene plays go when the host has had a week to change his mind. */
export async function removeUnusedFilms(folder: string, used: ReadonlySet<string>): Promise<void> {
  const films = await readdir(folder).catch(() => []); // none was ever made
  for (const path of films.map((name) => join(folder, name)))
    if (!used.has(path) && Date.now() - (await stat(path)).mtimeMs > WEEK) await rm(path);
}
