import { spawn } from "node:child_process";

import type { Logger } from "#common/logger.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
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
  /** Ends streams and recordings and keeps the scenes. */
  endMedia: () => Promise<void>;
}

/** Ends the program at once: no window is asked. */
export type Exit = (options?: { relaunch: boolean }) => void;

export function createExit(around: ExitSurroundings): Exit {
  let isLeaving = false;
  const exit: Exit = ({ relaunch } = { relaunch: false }) => {
    if (isLeaving) return;
    isLeaving = true;
    void leave(around, relaunch);
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => exit());
  return exit;
}

async function leave(around: ExitSurroundings, relaunch: boolean): Promise<void> {
  around.log.info("[App]app event: before-quit");
  const { desktop, lock, pageServer, localService, logFiles, endMedia } = around;
  try {
    await endMedia();
    await desktop.close(); // cookies reach the disk
    pageServer.close();
    localService.stop();
    await Promise.all(logFiles.map((file) => file.close()));
  } finally {
    lock.release();
    if (relaunch)
      spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], {
        detached: true,
        stdio: "inherit",
      }).unref();
    process.exit();
  }
}
