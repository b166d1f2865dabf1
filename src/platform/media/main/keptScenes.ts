import { isEqual } from "lodash-es";

import { missingFiles } from "#platform/media/main/missingFiles.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import type { ScenesFile } from "#platform/media/main/scenesFile.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Programme } from "#platform/media/programme/programme.ts";
import { nothingKept } from "#platform/media/programme/savedScenes.ts";

/** Changes are kept this long after they began, also when nobody asks for it. */
const SAVE_AFTER = 5000;
/** What viewers see after a death of the program must be what they saw before it, with all that has just come. */
const SAVE_SHOWN_AFTER = 200;

export interface Keeping {
  readonly session: Session;
  readonly file: ScenesFile;
  readonly log: (text: string) => void;
  /** The disk takes no more. */
  readonly onRefused: () => void;
  /** The kept scenes are damaged: the host begins with an empty one. */
  readonly onLost: () => void;
}

/** Keeps what the host changes in his scenes, and opens another account's. */
export class KeptScenes {
  readonly #keeping: Keeping;
  #saving: NodeJS.Timeout | undefined;
  #savesAt = Infinity;

  constructor(keeping: Keeping) {
    this.#keeping = keeping;
    const { session, file } = keeping;
    let before = session.programme;
    session.onChange(() => {
      const { currentScene, output, sources } = session.programme;
      const isOther =
        currentScene !== before.currentScene ||
        output !== before.output ||
        !isEqual(Object.keys(sources), Object.keys(before.sources));
      before = session.programme;
      this.#saveSoon(isOther ? SAVE_SHOWN_AFTER : SAVE_AFTER);
    });
    file.onRefused = (error) => {
      this.#tellRefused(error);
      this.#saveSoon();
    };
  }

  readonly answers: Answers<"saveScenes" | "loadScenes" | "missingFiles"> = {
    saveScenes: () => this.save(),
    loadScenes: () => this.#keeping.session.programme,
    missingFiles: () => {
      const { session, file, onLost } = this.#keeping;
      if (file.isLost) onLost(); // who asks can be told
      file.isLost = false;
      return missingFiles(session.programme);
    },
  };

  /** Throws when the disk refuses; the host has been told by then. */
  save(): void {
    this.#waitNoMore();
    const { session, file } = this.#keeping;
    try {
      file.write(session);
    } catch (error) {
      this.#tellRefused(error);
      throw error;
    }
  }

  /** Scenes from before anybody signed in become the first account's. */
  openOf(account: string): void {
    const { session, file } = this.#keeping;
    if (account === file.account || !/^\d+$/.test(account)) return;
    const areOthers = file.account !== "";
    try {
      if (areOthers) this.save();
    } catch {
      return; // what cannot be kept must not go
    }
    file.open(account);
    if (!areOthers) return;
    const { programme, running } = file.read() ?? nothingKept;
    session.apply([{ do: "openScenes", programme, cleared: Object.keys(running.sources) }]);
    session.report({ sources: running.sources });
  }

  /** Those of all accounts. */
  get programmes(): readonly Programme[] {
    const { session, file } = this.#keeping;
    return [session.programme, ...file.ofOthers()];
  }

  #waitNoMore(): void {
    clearTimeout(this.#saving);
    this.#savesAt = Infinity;
  }

  #saveSoon(after = SAVE_AFTER): void {
    const time = performance.now() + after;
    if (time >= this.#savesAt) return;
    clearTimeout(this.#saving);
    this.#savesAt = time;
    this.#saving = setTimeout(() => {
      this.#savesAt = Infinity;
      try {
        if (this.#keeping.file.isSettling) this.#saveSoon(after);
        else this.save();
      } catch {
        this.#saveSoon(); // the disk may have room later
      }
    }, after);
  }

  #tellRefused(error: unknown): void {
    const { log, onRefused } = this.#keeping;
    log(`the scenes cannot be kept: ${String(error)}`);
    onRefused();
  }
}
