import { existsSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { versionGreater } from "#common/version.ts";

/**
 * Later versions of the program lie in folders of their own, and one file names the version that runs:
 * each change of it is a single step, so that a start always finds a whole program.
 */
interface Chosen {
  version: string;
  /** Starts that have not got so far as to show a window. */
  tries: number;
}

const MOST_TRIES = 3;
const chosenFile = (folder: string) => join(folder, "current.json");

export const versionFolder = (folder: string, version: string): string => join(folder, version);

/**
 * The folder of the version to run in place of this one; nothing when this is the newest, or when the
 * newer one has failed to start again and again.
 */
export function newerVersion(folder: string, ownVersion: () => string): string | undefined {
  const chosen = readChosen(folder);
  if (!chosen || chosen.tries >= MOST_TRIES) return undefined;
  if (!versionGreater(chosen.version, ownVersion())) return undefined;
  const program = versionFolder(folder, chosen.version);
  if (!existsSync(program)) return undefined;
  return program;
}

/** This version begins as the program, not as one that only hands its command line to it. */
export function countTry(folder: string, version: () => string): void {
  const chosen = readChosen(folder);
  if (chosen && chosen.version === version()) write(folder, { ...chosen, tries: chosen.tries + 1 });
}

/**
 * It is installed and does not start here: whoever must update to it would never get any further. With
 * `before` (in milliseconds since 1970) only when it was tried for the last time before then.
 */
export function isGivenUp(folder: string, version: string, before = Infinity): boolean {
  const chosen = readChosen(folder);
  if (chosen?.version !== version || chosen.tries < MOST_TRIES) return false;
  return statSync(chosenFile(folder)).mtimeMs < before;
}

/** This version has got so far as to show a window. */
export function confirmVersion(folder: string, own: string): void {
  const chosen = readChosen(folder);
  if (chosen?.version === own && chosen.tries > 0) write(folder, { ...chosen, tries: 0 });
}

export function chooseVersion(folder: string, version: string): void {
  write(folder, { version, tries: 0 });
}

export function installedVersion(folder: string): string | undefined {
  return readChosen(folder)?.version;
}

function readChosen(folder: string): Chosen | undefined {
  try {
    const { version, tries } = JSON.parse(readFileSync(chosenFile(folder), "utf8")) as Chosen;
    return typeof version === "string" && isVersion(version)
      ? { version, tries: tries || 0 }
      : undefined;
  } catch {
    return undefined; // nothing was ever installed
  }
}

/** A version is a folder's name: nothing that leads elsewhere. */
export const isVersion = (text: string): boolean => /^\d+(\.\d+){1,3}$/.test(text);

function write(folder: string, chosen: Chosen): void {
  const file = chosenFile(folder);
  try {
    writeFileSync(`${file}.new`, JSON.stringify(chosen), { flush: true });
    renameSync(`${file}.new`, file);
  } finally {
    rmSync(`${file}.new`, { force: true });
  }
}
