import type { Logger } from "#common/text/logger.ts";

/**
 * The process that watches over this one, its downloads and its logs. There is none yet: what is asked
 * of it is answered as by one that does not run.
 */
export interface SupportProcess {
  start(): void;
  /** Whether it has ended. */
  stop(): Promise<boolean>;
  askForCrashReport(): void;
}

export function createSupportProcess(log: Logger): SupportProcess {
  return {
    start: () => log.info("[SupportServer]there is none to start"),
    stop: () => Promise.resolve(true),
    askForCrashReport() {},
  };
}
