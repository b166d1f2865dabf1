import { type Fields, textOf } from "#common/text.ts";

/** Rules about the settings of sources as their editors send them. */

/** A picture or video has its path under each of these; the first one with a value counts. */
const PATHS = ["file", "local_file", "input"] as const;

export const pathIn = (settings: Fields): string =>
  textOf(PATHS.map((name) => settings[name]).find(Boolean));

/** The settings with the path under each of its names; without any of them as they are. */
export function withPath(settings: Fields): Fields {
  if (!PATHS.some((name) => Object.hasOwn(settings, name))) return settings;
  const path = pathIn(settings);
  return { ...settings, ...Object.fromEntries(PATHS.map((name) => [name, path])) };
}

/** A file that is read over the local network: it may stutter. Addresses of streams are meant to be. */
export const isNetworkFile = (path: string): boolean =>
  !/^[a-z]+:\/\//i.test(path) && /^(\\\\|\/\/)|(^|\D)(\d{1,3}\.){3}\d{1,3}(\D|$)/.test(path);

export const fileNameOf = (path: string): string => path.split(/[\\/]/).at(-1) ?? "";

/** The pictures of a slide show. */
export function slidesIn(settings: Fields): string[] {
  const { files } = settings;
  if (!Array.isArray(files)) return [];
  return files.map((file: unknown) => textOf((file as { value?: unknown } | null)?.value));
}

/** An editor names the host's own files where the show has copies of them. */
export const areSameSlides = (
  wanted: readonly string[],
  shown: readonly string[],
  originals: Fields,
): boolean =>
  wanted.length === shown.length &&
  shown.every((path, index) => path === wanted[index] || originals[path] === wanted[index]);
