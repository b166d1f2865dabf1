import {
  closeSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";

import type { Programme } from "#platform/media/programme/programme.ts";
import { fromSaved, savedPart } from "#platform/media/programme/savedScenes.ts";

/**
 * The host's scenes on the disk. The new file is written whole beside the old one and takes its place
 * in one step; the one before is kept, for a disk that lost part of the last.
 */
export class ScenesFile {
  readonly #folder: string;
  readonly #onProblem: (what: string) => void;
  #written = "";
  /** There were scenes, and none of them can be read any more. */
  isLost = false;

  constructor(folder: string, onProblem: (what: string) => void) {
    this.#folder = folder;
    this.#onProblem = onProblem;
  }

  /** Nothing when there is none yet, or none that can be read. */
  read(): Programme | undefined {
    for (const name of ["scenes.json", "scenes.previous.json"]) {
      try {
        const programme = fromSaved(JSON.parse(readFileSync(join(this.#folder, name), "utf8")));
        if (programme) {
          this.isLost = false;
          return programme;
        }
        this.#onProblem(`${name} holds no scenes`);
        this.isLost = true;
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === "ENOENT") continue;
        this.#onProblem(`${name} cannot be read: ${String(error)}`);
        this.isLost = true;
      }
    }
    return undefined;
  }

  /** Throws when the disk refuses; what was there stays. */
  write(programme: Programme): void {
    const content = JSON.stringify(savedPart(programme));
    if (content === this.#written) return;
    const [current, previous, next] = ["scenes", "scenes.previous", "scenes.new"].map((name) =>
      join(this.#folder, `${name}.json`),
    ) as [string, string, string];
    mkdirSync(this.#folder, { recursive: true });
    writeWhole(next, content);
    if (isGood(current)) {
      rmSync(previous, { force: true });
      linkSync(current, previous);
    }
    renameSync(next, current);
    this.#written = content;
  }
}

function writeWhole(path: string, content: string): void {
  const file = openSync(path, "w");
  try {
    writeFileSync(file, content);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

/** A damaged file must not push out the good one before it. */
function isGood(path: string): boolean {
  try {
    return fromSaved(JSON.parse(readFileSync(path, "utf8"))) !== undefined;
  } catch {
    return false;
  }
}
