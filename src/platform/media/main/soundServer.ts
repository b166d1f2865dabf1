import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { createInterface } from "node:readline";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { OWN_SOUND } from "#platform/desktop/main/chromium.ts";

/** What the server tells changes of: inputs, outputs' streams, and the system's own choice of both. */
type Subject = "source" | "sink-input" | "server";

interface Follower {
  readonly subjects: readonly Subject[];
  look(): void;
}

/** It may have ended, or may not have begun yet. */
const TRY_AGAIN = 5000;
const environment = () => ({ ...process.env, PULSE_PROP: OWN_SOUND, LC_ALL: "C.UTF-8" });

/**
 * The machine's sound server, PulseAudio or PipeWire. The program only listens to it: an input or output of
 * its own there the server would take for the host's when his are pulled out, and so would other programs.
 */
export class SoundServer {
  readonly #closed = new AbortController();
  readonly #followers = new Set<Follower>();

  /** `onLate`: it has begun after the program, or once more. */
  constructor(onLate: () => void) {
    void this.#watch(onLate);
  }

  /**
   * Calls `look` when the server begins or ends, and after every change, one call at a time. Returns what ends
   * it.
   */
  follow(subjects: readonly Subject[], look: () => Promise<void>): () => void {
    let isWaiting = false;
    let turn = Promise.resolve();
    const follower: Follower = {
      subjects,
      look() {
        if (isWaiting) return;
        isWaiting = true;
        turn = turn.then(() => {
          isWaiting = false;
          return look().catch(() => {}); // the server has ended
        });
      },
    };
    this.#followers.add(follower);
    follower.look();
    return () => this.#followers.delete(follower);
  }

  close(): void {
    this.#closed.abort();
    this.#followers.clear();
  }

  async #watch(onLate: () => void): Promise<void> {
    const { signal } = this.#closed;
    for (let isLate = false; !signal.aborted; isLate = true) {
      try {
        await pactl("info");
        if (isLate) onLate();
        const events = listenTo("pactl", ["subscribe"]);
        signal.addEventListener("abort", () => events.kill(), { once: true });
        createInterface(events.stdout).on("line", (line) => this.#tell(line));
        for (const { look } of this.#followers) look();
        await once(events, "close");
        for (const { look } of this.#followers) look();
      } catch {
        // none runs
      }
      await sleep(TRY_AGAIN, undefined, { signal, ref: false }).catch(() => {}); // closed meanwhile
    }
  }

  /** `event`: such as "Event 'new' on sink-input #12". */
  #tell(event: string): void {
    const [, subject] = / on (\S+) /.exec(event) ?? [];
    for (const { subjects, look } of this.#followers)
      if (subjects.some((one) => one === subject)) look();
  }
}

export async function pactl(...options: string[]): Promise<string> {
  const { stdout } = await promisify(execFile)("pactl", options, {
    timeout: 3000,
    env: environment(),
  });
  return stdout.trim();
}

/** One of the server's programs that only writes. It ends with this process, whose death it would not notice. */
export function listenTo(program: "pactl" | "parec", options: readonly string[]) {
  const child = spawn("setpriv", ["--pdeathsig", "TERM", program, ...options], {
    stdio: ["ignore", "pipe", "ignore"],
    env: environment(),
  });
  child.once("error", () => {}); // not installed
  return child;
}

/** Whatever `pactl list` tells of each thing of a kind, by the server's number. */
export function entriesOf(list: string): ReadonlyMap<string, string> {
  const entries = list.split(/^[A-Z][A-Za-z ]* #(?=\d+$)/m).slice(1);
  return new Map(entries.map((entry) => [String(Number.parseInt(entry, 10)), entry]));
}
