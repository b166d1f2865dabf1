import { watchEvery } from "#platform/system/forwardTimer.ts";
import { processAlive } from "#platform/system/processes.ts";
import type { SupportLog } from "#support/supportLog.ts";
import type { HealthProcessType } from "#telemetry/healthReport.ts";

/**
 * Watches the processes that give a sign of life every second. One that falls silent although it still
 * exists is reported once, until it is told to be watched no more.
 */
export interface HealthOptions {
  log: SupportLog;
  /** The count tells how often this one has fallen silent. */
  report(type: HealthProcessType, count: number): void;
}

interface Watched {
  readonly pid: number;
  /** When it gave the last sign of life, by `performance.now()`. */
  heardAt: number;
  errorCount: number;
}

const CHECK_EVERY = 1000;
/** A page that hangs is ended after ten seconds: by then it must have been reported. */
const PATIENCE = 8000;
/** In this order they are looked at. */
const TYPES: readonly HealthProcessType[] = ["main", "streaming"];

export class ProcessHealthHandle {
  readonly #options: HealthOptions;
  readonly #watched = new Map<HealthProcessType, Watched>();
  readonly #reported = new Set<HealthProcessType>();
  readonly #endWatch: () => void;

  constructor(options: HealthOptions) {
    this.#options = options;
    options.log.info("--- create ProcessHealthHandle class ---");
    this.#endWatch = watchEvery(CHECK_EVERY, (missed) => {
      // while the machine slept, or this process stood still, nobody could be heard
      for (const watched of this.#watched.values())
        watched.heardAt = Math.min(watched.heardAt + missed, performance.now());
      this.checkProcess();
    });
  }

  /** A sign of life. */
  processHealth(type: HealthProcessType, pid: number): void {
    const watched = this.#watched.get(type);
    if (watched?.pid === pid) {
      watched.heardAt = performance.now();
      return;
    }
    // in the place of one that was ended, and could not say so
    if (watched) this.deleteProcess(type);
    const errorCount = watched?.errorCount ?? 0;
    this.#watched.set(type, { pid, heardAt: performance.now(), errorCount });
    const again = this.#reported.has(type) ? "again" : "";
    this.#options.log.info(`[startListenProcess] ${type} ${again}`);
  }

  /** `abnormal`: it has died without a word. */
  deleteProcess(type: HealthProcessType, abnormal = false): void {
    this.#options.log.info(`[processHealth] destory ${type} abnormal:${abnormal}`);
    this.#watched.delete(type);
    if (!abnormal) this.#reported.delete(type);
  }

  checkProcess(): void {
    for (const type of TYPES) {
      const watched = this.#watched.get(type);
      if (watched && performance.now() - watched.heardAt > PATIENCE)
        this.#processErrorEmit(type, watched);
    }
  }

  /** With a last look. */
  destory(): void {
    this.#options.log.info("[stopProcessListen]");
    this.#endWatch();
    this.checkProcess();
  }

  #processErrorEmit(type: HealthProcessType, watched: Watched): void {
    if (this.#reported.has(type)) return;
    this.#options.log.info(`[processErrorEmit] ${type}`);
    if (!processAlive(watched.pid)) {
      this.deleteProcess(type, true);
      return;
    }
    watched.errorCount++;
    this.#reported.add(type);
    this.#options.report(type, watched.errorCount);
  }
}
