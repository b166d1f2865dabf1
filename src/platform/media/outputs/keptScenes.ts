import type { Sender } from "#platform/desktop/main/contract.ts";
import { missingFiles } from "#platform/media/outputs/missingFiles.ts";
import type { Answers } from "#platform/media/outputs/operations.ts";
import type { ScenesFile } from "#platform/media/outputs/scenesFile.ts";
import type { Session } from "#platform/media/outputs/session.ts";
import { emptyProgramme, type Programme } from "#platform/media/programme/programme.ts";

/** Changes are kept this long after they began, also when nobody asks for it. */
const SAVE_AFTER = 5000;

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

  constructor(keeping: Keeping) {
    this.#keeping = keeping;
    const { session, file } = keeping;
    session.onChange = () => this.#saveSoon();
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
    clearTimeout(this.#saving);
    this.#saving = undefined;
    const { session, file } = this.#keeping;
    try {
      file.write(session.programme);
    } catch (error) {
      this.#tellRefused(error);
      throw error;
    }
  }

  /** Scenes from before anybody signed in become the first account's. */
  openOf(account: string, page: Sender): void {
    const { session, file } = this.#keeping;
    if (account === file.account || !/^\d+$/.test(account)) return;
    const areOthers = file.account !== "";
    try {
      if (areOthers) this.save();
    } catch {
      return; // what cannot be kept must not go
    }
    file.open(account);
    if (areOthers)
      session.apply([{ do: "openScenes", programme: file.read() ?? emptyProgramme }], page);
  }

  /** Those of all accounts. */
  get programmes(): readonly Programme[] {
    const { session, file } = this.#keeping;
    return [session.programme, ...file.ofOthers()];
  }

  #saveSoon(): void {
    this.#saving ??= setTimeout(() => {
      this.#saving = undefined;
      try {
        if (this.#keeping.file.isSettling) this.#saveSoon();
        else this.save();
      } catch {
        this.#saveSoon(); // the disk may have room later
      }
    }, SAVE_AFTER);
  }

  #tellRefused(error: unknown): void {
    const { log, onRefused } = this.#keeping;
    log(`the scenes cannot be kept: ${String(error)}`);
    onRefused();
  }
}
