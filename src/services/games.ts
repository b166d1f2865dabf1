import { type ChildProcess, spawn } from "node:child_process";
import { chmodSync, realpathSync, statSync } from "node:fs";
import { join, relative } from "node:path";

import type { Logger } from "#common/logger.ts";
import type { GameStart } from "#common/mainChannels.ts";
import { processesOfGroup } from "#platform/system/processGroup.ts";

/**
 * Games that viewers play by their comments. A page of the service names them, so a program is started
 * only out of a folder that the host himself has chosen for such a download, and never by a shell.
 */
export class Games {
  readonly #folders: () => readonly string[];
  readonly #log: Logger;
  readonly #running = new Map<number, ChildProcess>();

  constructor(folders: () => readonly string[], log: Logger) {
    this.#folders = folders;
    this.#log = log;
    process.once("exit", () => {
      for (const id of this.#running.keys()) this.end(id);
    });
  }

  /** The game's number; nothing when it is not there. Fails when the system does not start it. */
  async start(wish: GameStart, ended: (id: number) => void): Promise<number | undefined> {
    const program = findProgram(wish, this.#folders());
    if (!program) return undefined;
    chmodSync(program, 0o755); // archives do not always keep that
    const game = spawn(program, argumentsIn(wish.command), {
      cwd: join(program, ".."),
      detached: true, // a group of its own, ended as one
      stdio: "ignore",
    });
    await new Promise<void>((resolve, reject) => {
      game.once("spawn", resolve);
      game.once("error", reject);
    });
    const id = game.pid!;
    this.#running.set(id, game);
    this.#log.info("[Games]started", wish.appName, id);
    game.once("exit", (code) => {
      this.#running.delete(id);
      this.#log.info("[Games]ended", wish.appName, code);
      ended(id);
    });
    return id;
  }

  /** Of games that this program has started; others are nobody's here. */
  programs(id: number): Promise<string[]> {
    return this.#running.has(id) ? processesOfGroup(id) : Promise.resolve([]);
  }

  end(id: number): void {
    if (!this.#running.has(id)) return;
    try {
      process.kill(-id, "SIGTERM");
    } catch {
      // it has just ended
    }
  }
}

/** A plain name in one of the folders, links followed; nothing for anything else. */
export function findProgram(
  { filePath, appName }: Pick<GameStart, "filePath" | "appName">,
  folders: readonly string[],
): string | undefined {
  if (!/^[^/\\]+$/.test(appName) || /^\.{1,2}$/.test(appName)) return undefined;
  try {
    const program = realpathSync(join(filePath, appName));
    const isInside = folders.some((folder) => {
      const path = relative(realpathSync(folder), program);
      return path !== "" && !path.startsWith("..") && !path.startsWith("/");
    });
    return isInside && statSync(program).isFile() ? program : undefined;
  } catch {
    return undefined;
  }
}

/** `--room 7 --name "two words"` */
export function argumentsIn(command: string): string[] {
  return [...command.matchAll(/"([^"]*)"|'([^']*)'|(\S+)/g)].map(
    ([, double, single, plain]) => double ?? single ?? plain ?? "",
  );
}
