import { spawn } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";

import type { Logger } from "#common/logger.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import type { CrashReporter } from "#services/crash/crashReporter.ts";
import type { Support } from "#services/support/launchSupportServer.ts";
import type { ClientUpdater } from "#services/update/clientUpdater.ts";
import type { PageServer } from "#shell/pageServer/pageServer.ts";
import type { InstanceLock } from "#shell/start/instanceLock.ts";
import type { LocalService } from "#shell/start/localService.ts";
import type { LogFile } from "#telemetry/main/logFile.ts";

export interface ExitSurroundings {
  log: Logger;
  desktop: Desktop;
  lock: InstanceLock;
  pageServer: PageServer;
  localService: LocalService;
  logFiles: readonly LogFile[];
  support: Pick<Support, "leave">;
  updater: ClientUpdater;
  crashReporter: Pick<CrashReporter, "stop">;
  /** Ends streams and recordings and keeps the scenes. */
  endMedia: () => Promise<void>;
  /** Signs out who did not ask to be kept signed in. */
  endSession: () => Promise<void>;
}

/**
 * Ends the program at once: no window is asked. Given a command line, it starts anew with that, for the
 * same host unless somebody has launched it again after its end.
 */
export type Exit = (options?: { relaunch?: readonly string[]; isNewLaunch?: true }) => void;

export function createExit(around: ExitSurroundings): Exit {
  let isLeaving = false;
  let next: readonly string[] | undefined;
  const exit: Exit = ({ relaunch, isNewLaunch } = {}) => {
    next ??= relaunch;
    if (isLeaving) return;
    isLeaving = true;
    void leave(around, relaunch !== undefined && !isNewLaunch).finally(() => {
      if (next) startAnew(next);
      process.exit();
    });
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => exit());
  return exit;
}

/** A newer version may take so long to be fetched and installed; it goes on without the program. */
const UPDATE_WITHIN = 5000;

async function leave(around: ExitSurroundings, isRestart: boolean): Promise<void> {
  const { log, desktop, lock, pageServer, localService, logFiles, endMedia, support, updater } =
    around;
  log.info("[App]app event: before-quit");
  support.leave();
  try {
    await endMedia().catch((error: unknown) => log.error("[App]the end of the media", error));
    if (!isRestart)
      await around
        .endSession()
        .catch((error: unknown) => log.error("[App]the end of the session", error));
    await desktop.close(); // cookies reach the disk
    pageServer.close();
    await Promise.race([updater.finish(), sleep(UPDATE_WITHIN)]);
    around.crashReporter.stop();
    localService.stop();
    await Promise.all(logFiles.map((file) => file.close()));
  } finally {
    lock.release();
  }
}

function startAnew(commandLine: readonly string[]): void {
  spawn(process.execPath, [...process.execArgv, ...commandLine.slice(1)], {
    detached: true,
    stdio: "inherit",
  }).unref();
}
