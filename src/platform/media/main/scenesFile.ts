import {
  close,
  closeSync,
  existsSync,
  fsync,
  linkSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";

import type { Programme } from "#platform/media/programme/programme.ts";
import { fromSaved, type Kept, savedPart } from "#platform/media/programme/savedScenes.ts";

/**
 * The scenes of all who sign in on this machine, each account's in a folder of its own; those from before
 * anybody has signed in lie beside the folders. The last one's are open at first. The new file is written
 * whole beside the old one and takes its place in one step; the last one that the disk has surely got is kept,
 * for a disk that lost part of a later one.
 */
export class ScenesFile {
  readonly #root: string;
  readonly #onProblem: (what: string) => void;
  #account: string;
  #written = "";
  /** Of the files that the disk may not have whole, the last descriptor. */
  readonly #unsure = new Map<string, number>();
  /** How many of them it is still busy with. */
  #settling = 0;
  /** There were scenes, and none of them can be read any more. */
  isLost = false;
  /** The disk has taken them at first, and could not keep them. */
  onRefused: (error: Error) => void = () => {};

  constructor(folder: string, onProblem: (what: string) => void) {
    this.#root = folder;
    this.#onProblem = onProblem;
    this.#account = accountsIn(folder)[0] ?? "";
  }

  /** Whose are read and written; empty while nobody has signed in. */
  get account(): string {
    return this.#account;
  }

  open(account: string): void {
    this.#account = account;
    this.#written = "";
  }

  /** Those of the other accounts, as far as they can be read. */
  ofOthers(): readonly Programme[] {
    const others = accountsIn(this.#root).filter((account) => account !== this.#account);
    return others.flatMap(
      (account) => new ScenesFile(join(this.#root, account), () => {}).read()?.programme ?? [],
    );
  }

  get #folder(): string {
    return join(this.#root, this.#account);
  }

  /** Nothing when there is none yet, or none that can be read. */
  read(): Kept | undefined {
    this.isLost = false;
    for (const name of ["scenes.json", "scenes.previous.json"]) {
      try {
        const kept = fromSaved(JSON.parse(readFileSync(join(this.#folder, name), "utf8")));
        if (kept) {
          this.isLost = false;
          return kept;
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
  write(scenes: Kept): void {
    const content = JSON.stringify(savedPart(scenes));
    if (content === this.#written) return;
    const [current, previous, next] = ["scenes", "scenes.previous", "scenes.new"].map((name) =>
      join(this.#folder, `${name}.json`),
    ) as [string, string, string];
    mkdirSync(this.#folder, { recursive: true });
    const file = openSync(next, "w");
    try {
      writeFileSync(file, content);
      if (isGood(current) && !(this.#unsure.has(current) && existsSync(previous))) {
        rmSync(previous, { force: true });
        linkSync(current, previous);
      }
      renameSync(next, current);
    } catch (error) {
      closeSync(file);
      throw error;
    }
    this.#written = content;
    this.#settle(current, file);
  }

  /** Behind much else the disk may need seconds: nobody waits for it, a live least of all. */
  #settle(path: string, file: number): void {
    this.#unsure.set(path, file);
    this.#settling++;
    fsync(file, (error) => {
      this.#settling--;
      close(file);
      if (this.#unsure.get(path) !== file) return; // another one has taken its place
      if (!error) {
        this.#unsure.delete(path);
        return;
      }
      this.#written = "";
      this.onRefused(error);
    });
  }

  /** The disk is still busy with the last ones: a power cut could take what is written now with them. */
  get isSettling(): boolean {
    return this.#settling > 0;
  }
}

/** The one who was here last comes first. */
function accountsIn(folder: string): readonly string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => ({ name, changed: statSync(join(folder, name)).mtimeMs }))
      .toSorted((one, other) => other.changed - one.changed)
      .map(({ name }) => name);
  } catch {
    return []; // nothing was ever kept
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
