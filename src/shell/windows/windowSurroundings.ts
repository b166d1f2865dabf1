import type { Stores } from "#common/openStores.ts";
import type { WindowType } from "#common/windowType.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";

/** What the windows need of the rest of the main process. */
export interface WindowSurroundings {
  desktop: Desktop;
  stores: Stores;
  log: Log;
  /** Windows load but stay unseen until it is clear whether the program must be updated first. */
  mayShow: Promise<unknown>;
  /** Where the page of a window type is served. */
  pageAddress(type: WindowType): string;
  /** Added to the browser's name in every request. */
  userAgentSuffix: string;
  /** The session of the last run, before the workbench asks who is signed in. */
  restoreLoginCookies(): Promise<void>;
  /** The page of any window can be used; it may be the updater's alone. */
  hasStarted: () => void;
  sendEvent(name: string, fields: Record<string, unknown>): void;
  /** In the workbench. */
  warn(content: string): void;
  failures: FailureServices;
  exit: ExitServices;
}

export interface Log {
  info(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Who hears of a page that failed. */
export interface FailureServices {
  logError(error: unknown): void;
  logCustom(record: { p1: string; msg: string }): void;
  collectLogs(): void;
  /** Laid over what is known of the last crash. */
  noteCrash(info: Record<string, unknown>): void;
  reportCrash(page: string, details: { reason: string; exitCode: number }): void;
  /** The support process, when one runs, sends what is still waiting. */
  askForCrashReport(): void;
}

/** The last steps of the program, in the order in which the exit takes them. */
export interface ExitServices {
  /** Cameras too: the host sees their light. */
  endMedia(): Promise<void> | void;
  startSilentUpdate(): void;
  /** Hands the logs over for the last time. */
  closeLogs(): Promise<void> | void;
  stopSupportProcess(): void;
  /** Removes old logs, and ends. */
  quit(): void;
}
