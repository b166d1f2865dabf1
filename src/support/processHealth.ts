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
  /** Checks since the last sign of life. */
  silence: number;
  errorCount: number;
}

const CHECK_EVERY = 1000;
/**
 * Checks, not seconds: while the machine sleeps, or this process gets no time, nothing is checked and
 * nobody counts as silent. A page that hangs is replaced soon after.
 */
const CHECK_RANGE = 8;
/** In this order they are looked at. */
const TYPES: readonly HealthProcessType[] = ["main", "streaming"];

export class ProcessHealthHandle {
  readonly #options: HealthOptions;
  readonly #watched = new Map<HealthProcessType, Watched>();
  readonly #reported = new Set<HealthProcessType>();
  readonly #timer: NodeJS.Timeout;

  constructor(options: HealthOptions) {
    this.#options = options;
    options.log.info("--- create ProcessHealthHandle class ---");
    this.#timer = setInterval(() => this.checkProcess(), CHECK_EVERY);
  }

  /** A sign of life. */
  processHealth(type: HealthProcessType, pid: number): void {
    const watched = this.#watched.get(type);
    if (watched?.pid === pid) {
      watched.silence = 0;
      return;
    }
    // in the place of one that was ended, and could not say so
    if (watched) this.deleteProcess(type);
    this.#watched.set(type, { pid, silence: 0, errorCount: watched?.errorCount ?? 0 });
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
      if (watched && ++watched.silence > CHECK_RANGE) this.#processErrorEmit(type, watched);
    }
  }

  /** With a last look. */
  destory(): void {
    this.#options.log.info("[stopProcessListen]");
    clearInterval(this.#timer);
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
